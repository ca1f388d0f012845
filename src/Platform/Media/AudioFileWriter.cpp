#include "Platform/Media/AudioFileWriter.h"

#include "Platform/Media/FFmpeg.h"

#include <algorithm>
#include <cmath>

namespace {

int append(void* bytes, uint8_t* data, int count) {
    static_cast<QByteArray*>(bytes)->append(reinterpret_cast<const char*>(data), count);
    return count;
}

LibAv::Owned<AVIOContext> outputInto(QByteArray& bytes) {
    constexpr int bufferSize = 4096;
    auto* const buffer = static_cast<unsigned char*>(ffmpeg().av_malloc(bufferSize));
    return LibAv::Owned<AVIOContext>(
        ffmpeg().avio_alloc_context(buffer, bufferSize, 1, &bytes, nullptr, &append, nullptr));
}

LibAv::Owned<AVCodecContext> openEncoder(int sampleRate, int channelCount) {
    const AVCodec* const codec = ffmpeg().avcodec_find_encoder(AV_CODEC_ID_AAC);
    LibAv::Owned<AVCodecContext> encoder(ffmpeg().avcodec_alloc_context3(codec));
    encoder->sample_rate = sampleRate;
    encoder->sample_fmt = AV_SAMPLE_FMT_FLTP;
    encoder->time_base = {1, sampleRate};
    ffmpeg().av_channel_layout_default(&encoder->ch_layout, channelCount);
    // Plenty for speech; the sound of a telephone headset could not even fill it.
    encoder->bit_rate = qint64(channelCount) * std::min(64'000, 4 * sampleRate);
    encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    // With that many bits, its simple way is both the faster and the more faithful one.
    LibAv::checked(ffmpeg().av_opt_set(encoder.get(), "aac_coder", "fast", AV_OPT_SEARCH_CHILDREN));
    encoder->log_level_offset = AV_LOG_VERBOSE - AV_LOG_INFO;  // nobody asked for its statistics
    LibAv::checked(ffmpeg().avcodec_open2(encoder.get(), codec, nullptr));
    return encoder;
}

LibAv::Owned<AVFrame> emptyFrame(const AVCodecContext& encoder) {
    LibAv::Owned<AVFrame> frame(ffmpeg().av_frame_alloc());
    frame->format = encoder.sample_fmt;
    frame->sample_rate = encoder.sample_rate;
    frame->nb_samples = encoder.frame_size;
    LibAv::checked(ffmpeg().av_channel_layout_copy(&frame->ch_layout, &encoder.ch_layout));
    LibAv::checked(ffmpeg().av_frame_get_buffer(frame.get(), 0));
    return frame;
}

}  // namespace

AudioFileWriter::AudioFileWriter(const QString& path, int sampleRate, int channelCount)
    : file_(path),
      output_(outputInto(written_)),
      container_(LibAv::newM4a()),
      encoder_(openEncoder(sampleRate, channelCount)),
      packet_(ffmpeg().av_packet_alloc()),
      frame_(emptyFrame(*encoder_)) {
    container_->pb = output_.get();
    AVStream* const stream = ffmpeg().avformat_new_stream(container_.get(), nullptr);
    stream->time_base = encoder_->time_base;
    LibAv::checked(ffmpeg().avcodec_parameters_from_context(stream->codecpar, encoder_.get()));

    // Pieces of one second. The header waits for the first one, or it could not say where the sound really begins.
    LibAv::checked(
        ffmpeg().av_opt_set(container_.get(), "movflags", "delay_moov+default_base_moof", AV_OPT_SEARCH_CHILDREN));
    LibAv::checked(ffmpeg().av_opt_set_int(container_.get(), "frag_duration", 1'000'000, AV_OPT_SEARCH_CHILDREN));
    LibAv::checked(ffmpeg().avformat_write_header(container_.get(), nullptr));
}

void AudioFileWriter::write(std::span<const float> samples) {
    const int channelCount = encoder_->ch_layout.nb_channels;
    for (auto moment = samples.begin(); moment != samples.end(); moment += channelCount) {
        if (filled_ == 0) LibAv::checked(ffmpeg().av_frame_make_writable(frame_.get()));
        for (int channel = 0; channel < channelCount; ++channel) {
            // The encoder refuses what is no number, and filters of the sound server sometimes send that.
            const float sample = std::isfinite(moment[channel]) ? moment[channel] : 0;
            reinterpret_cast<float*>(frame_->extended_data[channel])[filled_] = sample;
        }
        if (++filled_ == encoder_->frame_size) encodeFrame();
    }
    flush();
}

void AudioFileWriter::finish() {
    if (filled_ > 0) encodeFrame();
    encode(nullptr);
    LibAv::checked(ffmpeg().av_write_trailer(container_.get()));
    flush();
}

void AudioFileWriter::encodeFrame() {
    frame_->nb_samples = std::exchange(filled_, 0);
    frame_->pts = position_;
    position_ += frame_->nb_samples;
    encode(frame_.get());
}

void AudioFileWriter::encode(const AVFrame* frame) {
    LibAv::checked(ffmpeg().avcodec_send_frame(encoder_.get(), frame));
    for (;;) {
        const int result = ffmpeg().avcodec_receive_packet(encoder_.get(), packet_.get());
        if (result == AVERROR(EAGAIN) || result == AVERROR_EOF) return;
        LibAv::checked(result);
        ffmpeg().av_packet_rescale_ts(packet_.get(), encoder_->time_base, container_->streams[0]->time_base);
        LibAv::checked(ffmpeg().av_write_frame(container_.get(), packet_.get()));
        ffmpeg().av_packet_unref(packet_.get());
    }
}

void AudioFileWriter::flush() {
    ffmpeg().avio_flush(output_.get());
    file_.append(std::exchange(written_, {}));
}
