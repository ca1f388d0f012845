#include "Capture/Transcription/SegmentStorage.h"

#include "Core/Saturating.h"
#include "Core/Text/WhiteSpace.h"
#include "Core/Uuid.h"

#include <algorithm>

void SegmentStorage::reset() { *this = SegmentStorage(); }

std::optional<TranscriptSegment> SegmentStorage::accept(TranscriptSegment segment) {
    constexpr qint64 nearMs = 249;
    if (!isAccepting_ || Text::isBlank(segment.text)) return std::nullopt;
    if (latestVolatile_ && saturatingDistance(latestVolatile_->startMs, segment.startMs) <= nearMs) {
        segment.id = latestVolatile_->id;
        latestVolatile_.reset();
    }
    finishVolatile();
    if (segment.isFinal) {
        keep(segment);
    } else {
        latestVolatile_ = segment;
    }
    return segment;
}

void SegmentStorage::replaceWith(const std::vector<TranscriptSegment>& segments) {
    reset();
    for (const TranscriptSegment& segment : segments) accept(segment);
    closeAndFinishVolatile();
}

void SegmentStorage::closeAndFinishVolatile() {
    isAccepting_ = false;
    finishVolatile();
}

std::vector<TranscriptSegment> SegmentStorage::snapshot() const {
    std::vector<TranscriptSegment> segments = recordedSegments_;
    std::ranges::stable_sort(segments, {}, [](const TranscriptSegment& segment) {
        return std::tuple(segment.startMs, segment.endMs, uuidText(segment.id));
    });
    return segments;
}

void SegmentStorage::finishVolatile() {
    if (latestVolatile_) keep(*latestVolatile_);
    latestVolatile_.reset();
}

void SegmentStorage::keep(const TranscriptSegment& segment) {
    const auto earlier = std::ranges::find(recordedSegments_, segment.id, &TranscriptSegment::id);
    if (earlier == recordedSegments_.end()) {
        recordedSegments_.push_back(segment);
    } else {
        *earlier = segment;
    }
}
