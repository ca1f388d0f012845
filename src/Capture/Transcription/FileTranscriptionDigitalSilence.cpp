#include "Capture/Transcription/FileTranscriptionDigitalSilence.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr std::size_t frameLength = 320;
constexpr std::size_t shortestSilence = 16'000;
constexpr std::size_t padding = 3200;
constexpr float loudestSilence = 1e-5F;

/// Runs of whole silent frames.
std::vector<FileTranscriptionDigitalSilence::Range> silences(std::span<const float> samples) {
    std::vector<FileTranscriptionDigitalSilence::Range> found;
    std::size_t start = 0;
    const auto endSilence = [&](std::size_t end) {
        if (end - start >= shortestSilence) found.push_back({start, end});
    };
    for (std::size_t frame = 0; frame < samples.size(); frame += frameLength) {
        const std::size_t end = std::min(frame + frameLength, samples.size());
        if (FileTranscriptionDigitalSilence::isSilent(samples.subspan(frame, end - frame))) continue;
        endSilence(frame);
        start = end;
    }
    endSilence(samples.size());
    return found;
}

}  // namespace

bool FileTranscriptionDigitalSilence::isSilent(std::span<const float> samples) {
    return std::ranges::all_of(samples, [](float sample) { return std::abs(sample) <= loudestSilence; });  // no NaN is
}

std::vector<FileTranscriptionDigitalSilence::Range> FileTranscriptionDigitalSilence::speechRanges(
    std::span<const float> samples) {
    std::vector<Range> speech;
    std::size_t start = 0;
    for (const Range& silence : silences(samples)) {
        if (start < silence.start) speech.push_back({start, silence.start + padding});
        start = silence.end == samples.size() ? silence.end : silence.end - padding;
    }
    if (start < samples.size()) speech.push_back({start, samples.size()});
    return speech;
}
