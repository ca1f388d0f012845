#include "Capture/Audio/LoudspeakerEvents.h"

#include <algorithm>

void LoudspeakerEvents::markSpeech(std::vector<TranscriptSegment>& segments, const std::vector<SessionEvent>& events) {
    for (auto event = events.begin(); event != events.end(); ++event) {
        if (event->type != started) continue;
        const auto end =
            std::find_if(event, events.end(), [](const SessionEvent& later) { return later.type == stopped; });
        for (TranscriptSegment& segment : segments) {
            const bool isBefore = segment.endMs < event->offsetMs;
            const bool isAfter = end != events.end() && segment.startMs > end->offsetMs;
            if (!isBefore && !isAfter) segment.mayBeFromLoudspeakers = true;
        }
    }
}
