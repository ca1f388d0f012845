#include "Core/Protocols/SessionEventRecorder.h"

SessionEvent SessionEventRecorder::record(Observation observation) {
    // Time, number and place in the list are taken together, so that all three follow one order.
    const std::scoped_lock lock(mutex_);
    return events_.emplace_back(SessionEvent{
        .id = observation.eventID,
        .seq = clock_->nextSequence(),
        .type = std::move(observation.type),
        .offsetMs = observation.occurredAtMs ? *observation.occurredAtMs : clock_->offsetMilliseconds(),
        .durationMs = observation.durationMs,
        .source = observation.source,
        .contextRef = std::move(observation.contextRef),
        .assetRefs = std::move(observation.assetRefs),
        .riskFindingRefs = std::move(observation.riskFindingRefs),
        .payload = std::move(observation.payload),
    });
}

std::vector<SessionEvent> SessionEventRecorder::snapshot() const {
    const std::scoped_lock lock(mutex_);
    return events_;
}
