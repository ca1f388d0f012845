#pragma once

#include <span>
#include <vector>

/// Finds the parts of a window in which the microphone delivered anything at all: speech engines invent text where
/// there is none.
namespace FileTranscriptionDigitalSilence {

struct Range {
    std::size_t start = 0;
    std::size_t end = 0;  ///< exclusive

    bool operator==(const Range&) const = default;
};

/// Whether the microphone delivered nothing here, as one does that is muted.
bool isSilent(std::span<const float> samples);

/// All samples, 16 kHz, without the runs of zeros that last a second or longer. A fifth of a second of silence stays on
/// each side of the sound.
std::vector<Range> speechRanges(std::span<const float> samples);

}  // namespace FileTranscriptionDigitalSilence
