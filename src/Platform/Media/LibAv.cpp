#include "Platform/Media/LibAv.h"

#include "Core/Text/AppText.h"
#include "Platform/Media/AudioFileError.h"
#include "Platform/Media/FFmpeg.h"

#include <QFile>
#include <QScopeGuard>

#include <array>

namespace {

QString reason(int code) {
    std::array<char, AV_ERROR_MAX_STRING_SIZE> text{};
    ffmpeg().av_strerror(code, text.data(), text.size());
    return QString::fromUtf8(text.data());
}

}  // namespace

AudioFileError::AudioFileError(int code)
    : Error(AppText::bilingual(u"无法处理录音文件，它可能已损坏，或者格式不受支持。",
                               u"The sound file could not be processed. It may be damaged, or of a kind that isn't "
                               u"supported."),
            reason(code)),
      code_(code) {}

void LibAv::Release::operator()(AVCodecContext* context) const noexcept { ffmpeg().avcodec_free_context(&context); }

void LibAv::Release::operator()(AVFormatContext* context) const noexcept {
    context->iformat ? ffmpeg().avformat_close_input(&context) : ffmpeg().avformat_free_context(context);
}

void LibAv::Release::operator()(AVFrame* frame) const noexcept { ffmpeg().av_frame_free(&frame); }

void LibAv::Release::operator()(AVIOContext* context) const noexcept {
    ffmpeg().av_free(context->buffer);
    ffmpeg().avio_context_free(&context);
}

void LibAv::Release::operator()(AVPacket* packet) const noexcept { ffmpeg().av_packet_free(&packet); }

void LibAv::Release::operator()(SwrContext* context) const noexcept { ffmpeg().swr_free(&context); }

int LibAv::checked(int result) {
    if (result < 0) throw AudioFileError(result);
    return result;
}

LibAv::Owned<AVFormatContext> LibAv::openSound(const QString& path) {
    AVDictionary* options = nullptr;
    const auto freeOptions = qScopeGuard([&options] { ffmpeg().av_dict_free(&options); });
    // Other formats, such as play lists, would make the library open the files that they name.
    ffmpeg().av_dict_set(&options, "format_whitelist", "aac,ac3,aiff,amr,caf,flac,matroska,mov,mp3,ogg,wav", 0);
    ffmpeg().av_dict_set(&options, "protocol_whitelist", "file,subfile", 0);

    AVFormatContext* opened = nullptr;
    checked(ffmpeg().avformat_open_input(&opened, QFile::encodeName(path).constData(), nullptr, &options));
    Owned<AVFormatContext> file(opened);
    checked(ffmpeg().avformat_find_stream_info(opened, nullptr));
    return file;
}

LibAv::Owned<SwrContext> LibAv::newMonoConverter(AVChannelLayout& channels, AVSampleFormat format, int sampleRate,
                                                 int wantedRate) {
    AVChannelLayout mono = AV_CHANNEL_LAYOUT_MONO;
    SwrContext* created = nullptr;
    const int result = ffmpeg().swr_alloc_set_opts2(&created, &mono, AV_SAMPLE_FMT_FLT, wantedRate, &channels, format,
                                                    sampleRate, 0, nullptr);
    Owned<SwrContext> converter(created);
    checked(result);
    // Otherwise sound that is the same in all channels would become too loud.
    checked(ffmpeg().av_opt_set_double(created, "rematrix_maxval", 1, 0));
    checked(ffmpeg().swr_init(created));
    return converter;
}

void LibAv::appendMono(SwrContext& converter, const uint8_t** planes, int count, std::vector<float>& samples) {
    const auto filled = samples.size();
    const int room = checked(ffmpeg().swr_get_out_samples(&converter, count));
    samples.resize(filled + static_cast<std::size_t>(room));
    auto* output = reinterpret_cast<uint8_t*>(samples.data() + filled);
    const int converted = checked(ffmpeg().swr_convert(&converter, &output, room, planes, count));
    samples.resize(filled + static_cast<std::size_t>(converted));
}

LibAv::Owned<AVFormatContext> LibAv::newM4a() {
    AVFormatContext* container = nullptr;
    checked(ffmpeg().avformat_alloc_output_context2(&container, nullptr, "ipod", "sound.m4a"));
    return Owned<AVFormatContext>(container);
}
