#include "Platform/Media/MonoConverter.h"

#include "Platform/Media/FFmpeg.h"

std::vector<float> MonoConverter::convert(const PcmBuffer& sound) {
    if (sound.sampleRate == wantedRate_ && sound.channelCount == 1) return sound.samples;
    if (!context_ || sound.sampleRate != sampleRate_ || sound.channelCount != channelCount_) {
        AVChannelLayout channels{};
        ffmpeg().av_channel_layout_default(&channels, sound.channelCount);
        context_ = LibAv::newMonoConverter(channels, AV_SAMPLE_FMT_FLT, sound.sampleRate, wantedRate_);
        sampleRate_ = sound.sampleRate;
        channelCount_ = sound.channelCount;
    }
    std::vector<float> samples;
    const auto* plane = reinterpret_cast<const uint8_t*>(sound.samples.data());
    LibAv::appendMono(*context_, &plane, static_cast<int>(sound.samples.size()) / sound.channelCount, samples);
    return samples;
}
