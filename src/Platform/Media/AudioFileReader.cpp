#include "Platform/Media/AudioFileReader.h"

#include "Platform/Media/AudioFileError.h"
#include "Platform/Media/FFmpeg.h"

#include <algorithm>
#include <array>

namespace {

AVStream* soundOf(AVFormatContext& file) {
    return file.streams[LibAv::checked(ffmpeg().av_find_best_stream(&file, AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0))];
}

LibAv::Owned<AVCodecContext> openDecoder(const AVStream& stream) {
    const AVCodec* const codec = ffmpeg().avcodec_find_decoder(stream.codecpar->codec_id);
    if (!codec) throw AudioFileError(AVERROR_DECODER_NOT_FOUND);
    LibAv::Owned<AVCodecContext> decoder(ffmpeg().avcodec_alloc_context3(codec));
    LibAv::checked(ffmpeg().avcodec_parameters_to_context(decoder.get(), stream.codecpar));
    decoder->pkt_timebase = stream.time_base;
    LibAv::checked(ffmpeg().avcodec_open2(decoder.get(), codec, nullptr));
    if (decoder->sample_rate <= 0) throw AudioFileError(AVERROR_INVALIDDATA);
    return decoder;
}

/// Turns decoded sound into samples of one channel.
class Converter {
  public:
    Converter(const AVFrame& first, int wantedRate) : format_(first.format), sampleRate_(first.sample_rate) {
        LibAv::checked(ffmpeg().av_channel_layout_copy(&channels_, &first.ch_layout));
        context_ = LibAv::newMonoConverter(channels_, static_cast<AVSampleFormat>(format_), sampleRate_, wantedRate);
    }
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;
    ~Converter() { ffmpeg().av_channel_layout_uninit(&channels_); }

    /// Appends the moments `from` to before `to` of the frame.
    void convert(const AVFrame& frame, int from, int to, std::vector<float>& samples) {
        // The library reads as many channels as it was told in the beginning, whether they are there or not.
        if (frame.format != format_ || frame.sample_rate != sampleRate_ ||
            ffmpeg().av_channel_layout_compare(&frame.ch_layout, &channels_) != 0) {
            throw AudioFileError(AVERROR_INPUT_CHANGED);
        }
        const auto format = static_cast<AVSampleFormat>(format_);
        const bool isPlanar = ffmpeg().av_sample_fmt_is_planar(format) != 0;
        const int planeCount = isPlanar ? channels_.nb_channels : 1;
        const int step = ffmpeg().av_get_bytes_per_sample(format) * (isPlanar ? 1 : channels_.nb_channels);
        std::vector<const uint8_t*> planes(frame.extended_data, frame.extended_data + planeCount);
        for (const uint8_t*& plane : planes) plane += std::ptrdiff_t(from) * step;
        LibAv::appendMono(*context_, planes.data(), to - from, samples);
    }

    /// Appends what is still on its way.
    void finish(std::vector<float>& samples) { LibAv::appendMono(*context_, nullptr, 0, samples); }

  private:
    int format_;
    int sampleRate_;
    AVChannelLayout channels_{};
    LibAv::Owned<SwrContext> context_;
};

}  // namespace

AudioFileReader::AudioFileReader(const QString& path)
    : file_(LibAv::openSound(path)),
      stream_(soundOf(*file_)),
      decoder_(openDecoder(*stream_)),
      packet_(ffmpeg().av_packet_alloc()),
      frame_(ffmpeg().av_frame_alloc()) {}

int AudioFileReader::sampleRate() const { return decoder_->sample_rate; }

qint64 AudioFileReader::length() const {
    if (stream_->duration == AV_NOPTS_VALUE) return 0;
    return ffmpeg().av_rescale_q(stream_->duration, stream_->time_base, {1, sampleRate()});
}

std::vector<float> AudioFileReader::read(qint64 start, qint64 end, int wantedRate, const StopCheck& check) {
    seekBefore(start);
    std::vector<float> samples;
    samples.reserve(
        static_cast<std::size_t>(ffmpeg().av_rescale(std::max<qint64>(end - start, 0), wantedRate, sampleRate())));
    std::optional<Converter> converter;
    while (const AVFrame* const frame = nextFrame()) {
        check();
        const qint64 position = positionOf(*frame);
        if (position >= end) break;
        const auto from = std::clamp<qint64>(start - position, 0, frame->nb_samples);
        const auto to = std::clamp<qint64>(end - position, 0, frame->nb_samples);
        if (from == to) continue;
        if (!converter) converter.emplace(*frame, wantedRate);
        converter->convert(*frame, static_cast<int>(from), static_cast<int>(to), samples);
    }
    if (converter) converter->finish(samples);
    return samples;
}

void AudioFileReader::seekBefore(qint64 position) {
    // Sound is coded in overlapping pieces: the first one after a jump comes out wrong.
    const int leadIn = 4 * std::max(decoder_->frame_size, 1024);
    const qint64 time = ffmpeg().av_rescale_q(position - leadIn, {1, sampleRate()}, stream_->time_base);
    const qint64 first = stream_->start_time == AV_NOPTS_VALUE ? 0 : stream_->start_time;
    LibAv::checked(ffmpeg().av_seek_frame(file_.get(), stream_->index, std::max(time, first), AVSEEK_FLAG_BACKWARD));
    ffmpeg().avcodec_flush_buffers(decoder_.get());
}

const AVFrame* AudioFileReader::nextFrame() {
    for (;;) {
        const int result = ffmpeg().avcodec_receive_frame(decoder_.get(), frame_.get());
        if (result == AVERROR_EOF) return nullptr;
        if (result != AVERROR(EAGAIN)) {
            LibAv::checked(result);
            return frame_.get();
        }
        ffmpeg().av_packet_unref(packet_.get());
        const int read = ffmpeg().av_read_frame(file_.get(), packet_.get());
        if (read != AVERROR_EOF) LibAv::checked(read);
        if (read == 0 && packet_->stream_index != stream_->index) continue;
        LibAv::checked(ffmpeg().avcodec_send_packet(decoder_.get(), read == 0 ? packet_.get() : nullptr));
    }
}

qint64 AudioFileReader::positionOf(const AVFrame& frame) const {
    if (frame.pts == AV_NOPTS_VALUE) throw AudioFileError(AVERROR_INVALIDDATA);
    return ffmpeg().av_rescale_q(frame.pts, stream_->time_base, {1, sampleRate()});
}
