#pragma once

#include "Core/Protocols/CaptureSessionContext.h"

/// What collectors get for a recording that has begun at this moment of the monotonic clock.
inline CaptureSessionContext beginningAt(std::chrono::nanoseconds moment, const QString& workingDirectory,
                                         const Clock& clock) {
    const SessionDescriptor descriptor{
        .id = QUuid::createUuid(),
        .startedAt = clock.now(),
        .monotonicOriginNanoseconds = static_cast<quint64>(moment.count()),
    };
    const auto sessionClock = std::make_shared<SessionClock>(descriptor, clock);
    return {descriptor, workingDirectory, sessionClock, std::make_shared<SessionEventRecorder>(sessionClock)};
}

inline CaptureSessionContext beginningNow(const QString& workingDirectory, const Clock& clock) {
    return beginningAt(clock.monotonic(), workingDirectory, clock);
}
