#pragma once

#include "Core/Protocols/CaptureSessionContext.h"

/// What collectors get for a recording that begins now.
inline CaptureSessionContext beginningNow(const QString& workingDirectory, const Clock& clock) {
    const SessionDescriptor descriptor{
        .id = QUuid::createUuid(),
        .startedAt = clock.now(),
        .monotonicOriginNanoseconds = static_cast<quint64>(clock.monotonic().count()),
    };
    const auto sessionClock = std::make_shared<SessionClock>(descriptor, clock);
    return {descriptor, workingDirectory, sessionClock, std::make_shared<SessionEventRecorder>(sessionClock)};
}
