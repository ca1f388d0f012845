#include "Capture/Audio/NormalizedLevel.h"

#include "Core/Protocols/PcmStream.h"

#include <algorithm>
#include <cmath>

float normalizedLevel(const PcmBuffer& sound) {
    float sumOfSquares = 0;
    float count = 0;
    for (std::size_t i = 0; i < sound.samples.size(); i += static_cast<std::size_t>(sound.channelCount)) {
        sumOfSquares += sound.samples[i] * sound.samples[i];
        ++count;
    }
    const float loudness = std::sqrt(sumOfSquares / count);
    const float level = (20 * std::log10(std::max(loudness, 1e-6f)) + 60) / 60;
    return level > 0 ? std::min(level, 1.0f) : 0;  // 0 also for no sound at all, which has no level
}
