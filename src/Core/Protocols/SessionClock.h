#pragma once

#include "Core/Models/Session/SessionDescriptor.h"

#include <atomic>
#include <functional>

/// The time line of one recording: whole milliseconds since its monotonic origin, and the numbers of its events.
///
/// Everything in a recording is placed through this clock, so that events, frames, gestures and audio agree. It
/// stands still while the computer sleeps, as the recorded audio does. For any thread.
class SessionClock {
  public:
    using MonotonicNanoseconds = std::function<quint64()>;

    explicit SessionClock(const SessionDescriptor& session, MonotonicNanoseconds now = monotonicNanoseconds);

    Date startDate() const { return startDate_; }

    qint64 offsetMilliseconds() const { return offsetMilliseconds(now_()); }
    /// For a moment that was taken earlier, such as the time of an input event; 0 when it lies before the start.
    qint64 offsetMilliseconds(quint64 atNanoseconds) const;

    /// 1, 2, 3 … Only the event recorder asks, so that the numbers follow the order of the events.
    qint64 nextSequence() { return ++sequence_; }

    /// The system's CLOCK_MONOTONIC, which input events report as well.
    static quint64 monotonicNanoseconds();

  private:
    const Date startDate_;
    const quint64 originNanoseconds_;
    const MonotonicNanoseconds now_;
    std::atomic<qint64> sequence_ = 0;
};
