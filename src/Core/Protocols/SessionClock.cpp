#include "Core/Protocols/SessionClock.h"

#include <ctime>

SessionClock::SessionClock(const SessionDescriptor& session, MonotonicNanoseconds now)
    : startDate_(session.startedAt), originNanoseconds_(session.monotonicOriginNanoseconds), now_(std::move(now)) {}

qint64 SessionClock::offsetMilliseconds(quint64 atNanoseconds) const {
    if (atNanoseconds < originNanoseconds_) return 0;
    return static_cast<qint64>((atNanoseconds - originNanoseconds_) / 1'000'000);
}

quint64 SessionClock::monotonicNanoseconds() {
    timespec time{};
    clock_gettime(CLOCK_MONOTONIC, &time);
    return static_cast<quint64>(time.tv_sec) * 1'000'000'000 + static_cast<quint64>(time.tv_nsec);
}
