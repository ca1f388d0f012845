#include "Bundle/ByTime.h"

#include "Core/Text/Canonical.h"
#include "Core/Uuid.h"

#include <tuple>

bool ByTime::operator()(const SessionEvent& a, const SessionEvent& b) const {
    const auto key = [](const SessionEvent& event) {
        return std::tuple(event.offsetMs, event.seq, uuidText(event.id));
    };
    return key(a) < key(b);
}

bool ByTime::operator()(const TranscriptSegment& a, const TranscriptSegment& b) const {
    const auto key = [](const TranscriptSegment& segment) {
        return std::tuple(segment.startMs, segment.endMs, uuidText(segment.id));
    };
    return key(a) < key(b);
}

bool ByTime::operator()(const ContextSnapshot& a, const ContextSnapshot& b) const {
    return a.offsetMs != b.offsetMs ? a.offsetMs < b.offsetMs : Text::compare(a.id, b.id) < 0;
}
