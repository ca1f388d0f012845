#include "Core/Protocols/SessionClock.h"

SessionClock::SessionClock(const SessionDescriptor& session, const Clock& clock)
    : originNanoseconds_(session.monotonicOriginNanoseconds), clock_(clock) {}

qint64 SessionClock::offsetMilliseconds() const {
    return offsetMilliseconds(static_cast<quint64>(clock_.monotonic().count()));
}

qint64 SessionClock::offsetMilliseconds(quint64 atNanoseconds) const {
    if (atNanoseconds < originNanoseconds_) return 0;
    return static_cast<qint64>((atNanoseconds - originNanoseconds_) / 1'000'000);
}
