#include "Platform/Media/LibAv.h"

#include "Core/Text/AppText.h"
#include "Platform/Media/AudioFileError.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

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

int LibAv::checked(int result) {
    if (result < 0) throw AudioFileError(result);
    return result;
}

LibAv::Owned<AVFormatContext> LibAv::newM4a() {
    AVFormatContext* container = nullptr;
    checked(avformat_alloc_output_context2(&container, nullptr, "ipod", "sound.m4a"));
    return Owned<AVFormatContext>(container);
}
