#include "Bundle/Build/FocusSpeechAssociator.h"

#include "Bundle/ByTime.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Core/Saturating.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

std::vector<SessionEvent> focusMarkers(const std::vector<SessionEvent>& events) {
    std::vector<SessionEvent> markers;
    std::ranges::copy_if(events, std::back_inserter(markers), [](const SessionEvent& event) {
        return event.type == SessionEvent::pointType || event.type == SessionEvent::regionType ||
               event.type == u"focus.stroke";
    });
    std::ranges::sort(markers, ByTime());
    return markers;
}

std::vector<TranscriptSegment> finalSegments(const std::vector<TranscriptSegment>& transcript) {
    std::vector<TranscriptSegment> segments;
    std::ranges::copy_if(transcript, std::back_inserter(segments), &TranscriptSegment::isFinal);
    return segments;
}

/// The silence between the two; 0 when they overlap or touch.
qint64 distanceMs(const SessionEvent& marker, const TranscriptSegment& segment) {
    if (segment.endMs < marker.offsetMs) return saturatingSubtract(marker.offsetMs, segment.endMs);
    if (segment.startMs > marker.endMs()) return saturatingSubtract(segment.startMs, marker.endMs());
    return 0;
}

/// `segments` are in the order of time, so that of two equally near ones the earlier is taken.
std::vector<QUuid> segmentsAbout(const SessionEvent& marker, const std::vector<TranscriptSegment>& segments) {
    std::vector<QUuid> overlapping;
    std::vector<QUuid> nearest;
    qint64 nearestMs = FocusSpeechAssociator::windowMs + 1;
    for (const TranscriptSegment& segment : segments) {
        const qint64 distance = distanceMs(marker, segment);
        if (distance == 0) {
            overlapping.push_back(segment.id);
        } else if (distance < nearestMs) {
            nearestMs = distance;
            nearest = {segment.id};
        }
    }
    return overlapping.empty() ? nearest : overlapping;
}

/// The number that was shown on the screen.
std::optional<qint64> markerNumber(const SessionEvent& marker) {
    const auto number = valueIn(marker.payload, SemanticAction::markerNumber).wholeNumber();
    return number > 0 ? number : std::nullopt;
}

}  // namespace

std::vector<FocusSpeechAssociation> FocusSpeechAssociator::associate(const BundledRecording& recording) {
    const std::vector<TranscriptSegment> segments = finalSegments(recording->transcript);
    std::vector<FocusSpeechAssociation> associations;
    std::set<qint64> usedOrdinals;
    qint64 position = 0;
    for (const SessionEvent& marker : focusMarkers(recording->events)) {
        ++position;
        qint64 ordinal = markerNumber(marker).value_or(position);
        if (usedOrdinals.contains(ordinal)) ordinal = position;
        while (!usedOrdinals.insert(ordinal).second) ++ordinal;
        associations.push_back({marker.id, ordinal, segmentsAbout(marker, segments)});
    }
    return associations;
}
