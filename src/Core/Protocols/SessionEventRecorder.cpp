#include "Core/Protocols/SessionEventRecorder.h"

#include <algorithm>

SessionEvent SessionEventRecorder::Observation::event(qint64 seq, qint64 nowMs) && {
    return {
        .id = eventID,
        .seq = seq,
        .type = std::move(type),
        .offsetMs = occurredAtMs.value_or(nowMs),
        .durationMs = durationMs,
        .source = source,
        .contextRef = std::move(contextRef),
        .assetRefs = std::move(assetRefs),
        .riskFindingRefs = std::move(riskFindingRefs),
        .payload = std::move(payload),
    };
}

SessionEvent SessionEventRecorder::record(Observation observation) {
    // Time, number and place in the list are taken together, so that all three follow one order.
    const std::scoped_lock lock(mutex_);
    return events_.emplace_back(std::move(observation).event(clock_->nextSequence(), clock_->offsetMilliseconds()));
}

std::vector<SessionEvent> SessionEventRecorder::snapshot() const {
    const std::scoped_lock lock(mutex_);
    return events_;
}

std::optional<SessionEvent> SessionEventRecorder::find(const QUuid& eventID) const {
    const std::scoped_lock lock(mutex_);
    const auto found = std::ranges::find(events_, eventID, &SessionEvent::id);
    return found == events_.end() ? std::nullopt : std::optional(*found);
}
