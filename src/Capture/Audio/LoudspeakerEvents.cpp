#include "Capture/Audio/LoudspeakerEvents.h"

#include <algorithm>

const QString& LoudspeakerEvents::type(LoudspeakerTimes::Change::Kind kind) {
    switch (kind) {
        case LoudspeakerTimes::Change::Kind::started:
            return started;
        case LoudspeakerTimes::Change::Kind::stopped:
            return stopped;
        case LoudspeakerTimes::Change::Kind::signal:
            return signal;
    }
    Q_UNREACHABLE();
}

void LoudspeakerEvents::markSpeech(std::vector<TranscriptSegment>& segments, const std::vector<SessionEvent>& events) {
    const auto mark = [&](auto isHeardFrom) {
        for (TranscriptSegment& segment : segments) {
            if (isHeardFrom(segment)) segment.mayBeFromLoudspeakers = true;
        }
    };
    for (auto event = events.begin(); event != events.end(); ++event) {
        if (event->type == signal) {
            mark([&](const TranscriptSegment& segment) {
                return segment.startMs >= event->offsetMs && segment.endMs <= event->endMs();
            });
        } else if (event->type == started) {
            const auto end =
                std::find_if(event, events.end(), [](const SessionEvent& later) { return later.type == stopped; });
            mark([&](const TranscriptSegment& segment) {
                const bool isAfter = end != events.end() && segment.startMs > end->offsetMs;
                return segment.endMs >= event->offsetMs && !isAfter;
            });
        }
    }
}
