#include "Bundle/ByTime.h"

#include "Core/Text/Canonical.h"

#include <tuple>

// The bytes of an identity sort as its text does, and are made much faster.

bool ByTime::operator()(const SessionEvent& a, const SessionEvent& b) const {
    const auto key = [](const SessionEvent& event) {
        return std::tuple(event.offsetMs, event.seq, event.id.toRfc4122());
    };
    return key(a) < key(b);
}

bool ByTime::operator()(const TranscriptSegment& a, const TranscriptSegment& b) const {
    const auto key = [](const TranscriptSegment& segment) {
        return std::tuple(segment.startMs, segment.endMs, segment.id.toRfc4122());
    };
    return key(a) < key(b);
}

bool ByTime::operator()(const ContextSnapshot& a, const ContextSnapshot& b) const {
    return a.offsetMs != b.offsetMs ? a.offsetMs < b.offsetMs : Text::compare(a.id, b.id) < 0;
}
