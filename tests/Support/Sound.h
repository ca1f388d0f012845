#pragma once

#include "Core/Protocols/PcmStream.h"
#include "Platform/Media/FFmpeg.h"
#include "Platform/Media/LibAv.h"

#include <algorithm>
#include <cmath>
#include <numeric>

/// What one hears of it. Throws when a part of it is damaged.
inline PcmBuffer playedSound(const QString& path) {
    const auto file = LibAv::openSound(path);
    const AVStream& stream = *file->streams[0];
    const AVCodec* const codec = ffmpeg().avcodec_find_decoder(stream.codecpar->codec_id);
    const LibAv::Owned<AVCodecContext> decoder(ffmpeg().avcodec_alloc_context3(codec));
    LibAv::checked(ffmpeg().avcodec_parameters_to_context(decoder.get(), stream.codecpar));
    decoder->pkt_timebase = stream.time_base;
    LibAv::checked(ffmpeg().avcodec_open2(decoder.get(), codec, nullptr));

    PcmBuffer sound{.sampleRate = decoder->sample_rate, .channelCount = decoder->ch_layout.nb_channels};
    const auto sample = [&](const AVFrame& frame, int moment, int channel) {
        if (frame.format == AV_SAMPLE_FMT_FLTP) return reinterpret_cast<float*>(frame.extended_data[channel])[moment];
        const int index = moment * sound.channelCount + channel;
        return static_cast<float>(reinterpret_cast<const qint16*>(frame.data[0])[index]) / 32768;
    };
    const LibAv::Owned<AVPacket> packet(ffmpeg().av_packet_alloc());
    const LibAv::Owned<AVFrame> frame(ffmpeg().av_frame_alloc());
    for (bool hasMore = true; hasMore;) {
        hasMore = ffmpeg().av_read_frame(file.get(), packet.get()) == 0;
        LibAv::checked(ffmpeg().avcodec_send_packet(decoder.get(), hasMore ? packet.get() : nullptr));
        ffmpeg().av_packet_unref(packet.get());
        while (ffmpeg().avcodec_receive_frame(decoder.get(), frame.get()) == 0) {
            for (int i = 0; i < frame->nb_samples; ++i) {
                for (int channel = 0; channel < sound.channelCount; ++channel) {
                    sound.samples.push_back(sample(*frame, i, channel));
                }
            }
        }
    }
    return sound;
}

/// How loud the first channel is, from 0 to 1: what two recordings of one voice have in common, whatever their formats.
/// A value for each hundredth of a second, over a twentieth, so that it matters little where the hundredths begin.
inline std::vector<double> envelope(const PcmBuffer& sound) {
    const auto channelCount = static_cast<std::size_t>(sound.channelCount);
    const std::size_t step = static_cast<std::size_t>(sound.sampleRate) / 100 * channelCount;
    const std::size_t length = 5 * step;
    std::vector<double> result;
    for (std::size_t start = 0; start + length <= sound.samples.size(); start += step) {
        double sum = 0;
        for (std::size_t i = 0; i < length; i += channelCount) sum += std::pow(sound.samples[start + i], 2);
        result.push_back(std::sqrt(sum * sound.channelCount / static_cast<double>(length)));
    }
    return result;
}

/// Where one sound is in another, and how much the two are alike there: almost 1 when all of it is there, and less than
/// 0.92 when a tenth of a second of speech is missing.
struct FoundSound {
    std::chrono::milliseconds start{0};
    double likeness = 0;
};

inline FoundSound findSound(const PcmBuffer& wanted, const PcmBuffer& recording) {
    const std::vector<double> part = envelope(wanted);
    std::vector<double> whole = envelope(recording);
    whole.resize(whole.size() + part.size());  // silence, so that a part cut off at the end is found as well
    const auto product = [&](auto one, auto other) {
        return std::inner_product(one, one + std::ssize(part), other, 0.0);
    };
    FoundSound best;
    for (auto start = whole.begin(); start + std::ssize(part) <= whole.end(); ++start) {
        const double loudness = std::sqrt(product(part.begin(), part.begin()) * product(start, start));
        const double likeness = loudness > 0 ? product(part.begin(), start) / loudness : 0;
        if (likeness > best.likeness) best = {std::chrono::milliseconds(10) * (start - whole.begin()), likeness};
    }
    return best;
}
