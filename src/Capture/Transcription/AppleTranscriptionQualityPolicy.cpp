#include "Capture/Transcription/AppleTranscriptionQualityPolicy.h"

#include "Core/Text/CodePoints.h"

#include <algorithm>

namespace {

constexpr qint64 shortestJudged = 15;  ///< a few characters say nothing about the rest
constexpr double leastConfidence = 0.75;
constexpr double mostUncertain = 0.15;

bool isCertain(const TranscriptSegment& segment) {
    return segment.confidence && *segment.confidence >= leastConfidence && *segment.confidence <= 1;
}

}  // namespace

bool AppleTranscriptionQualityPolicy::needsFallback(const std::vector<TranscriptSegment>& segments) {
    qint64 total = 0;
    qint64 uncertain = 0;
    for (const TranscriptSegment& segment : segments) {
        const qint64 length = std::ranges::count_if(segment.text.toUcs4(), Text::isAlphanumeric);
        total += length;
        if (length >= shortestJudged && !isCertain(segment)) uncertain += length;
    }
    return total > 0 && double(uncertain) / double(total) >= mostUncertain;
}
