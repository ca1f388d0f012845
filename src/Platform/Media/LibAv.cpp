#include "Platform/Media/LibAv.h"

#include "Core/Text/AppText.h"
#include "Platform/Media/AudioFileError.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/dict.h>
#include <libswresample/swresample.h>
}

#include <QFile>
#include <QScopeGuard>

#include <array>

namespace {

QString reason(int code) {
    std::array<char, AV_ERROR_MAX_STRING_SIZE> text{};
    av_strerror(code, text.data(), text.size());
    return QString::fromUtf8(text.data());
}

}  // namespace

AudioFileError::AudioFileError(int code)
    : Error(
          AppText::bilingual(u"无法处理录音文件：%1。", u"The sound file could not be processed: %1.", {reason(code)})),
      code_(code) {}

void LibAv::Release::operator()(AVCodecContext* context) const noexcept { avcodec_free_context(&context); }

void LibAv::Release::operator()(AVFormatContext* context) const noexcept {
    context->iformat ? avformat_close_input(&context) : avformat_free_context(context);
}

void LibAv::Release::operator()(AVFrame* frame) const noexcept { av_frame_free(&frame); }

void LibAv::Release::operator()(AVIOContext* context) const noexcept {
    av_free(context->buffer);
    avio_context_free(&context);
}

void LibAv::Release::operator()(AVPacket* packet) const noexcept { av_packet_free(&packet); }

void LibAv::Release::operator()(SwrContext* context) const noexcept { swr_free(&context); }

int LibAv::checked(int result) {
    if (result < 0) throw AudioFileError(result);
    return result;
}

LibAv::Owned<AVFormatContext> LibAv::openSound(const QString& path) {
    AVDictionary* options = nullptr;
    const auto freeOptions = qScopeGuard([&options] { av_dict_free(&options); });
    // Other formats, such as play lists, would make the library open the files that they name.
    av_dict_set(&options, "format_whitelist", "aac,ac3,aiff,amr,caf,flac,matroska,mov,mp3,ogg,wav", 0);

    AVFormatContext* opened = nullptr;
    checked(avformat_open_input(&opened, QFile::encodeName(path).constData(), nullptr, &options));
    Owned<AVFormatContext> file(opened);
    checked(avformat_find_stream_info(opened, nullptr));
    return file;
}

LibAv::Owned<AVFormatContext> LibAv::newM4a() {
    AVFormatContext* container = nullptr;
    checked(avformat_alloc_output_context2(&container, nullptr, "ipod", "sound.m4a"));
    return Owned<AVFormatContext>(container);
}
