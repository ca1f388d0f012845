#pragma once

#include "Core/Async/Async.h"

#include <QtGlobal>

#include <chrono>
#include <optional>
#include <vector>

/// Sound from the microphone, in the format of the device.
struct PcmBuffer {
    int sampleRate = 0;
    int channelCount = 0;
    std::vector<float> samples;  ///< -1 to 1, the channels of one moment side by side

    std::chrono::nanoseconds duration() const {
        const auto moments = static_cast<qint64>(samples.size()) / channelCount;
        return std::chrono::nanoseconds(moments * std::nano::den / sampleRate);
    }
};

/// The microphone's sound as it comes in, for one listener.
class PcmStream {
  public:
    virtual ~PcmStream() = default;

    /// The next piece; nothing when the recording has ended.
    virtual Async<std::optional<PcmBuffer>> next() = 0;
};
