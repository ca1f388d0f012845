#pragma once

#include "Core/Models/Session/SessionDescriptor.h"
#include "Core/Time/Clock.h"

#include <atomic>

/// The time line of one recording: whole milliseconds since its monotonic origin, and the numbers of its events.
///
/// Everything in a recording is placed through this clock, so that events, frames, gestures and audio agree. It
/// stands still while the computer sleeps, as the recorded audio does. For any thread.
class SessionClock {
  public:
    SessionClock(const SessionDescriptor& session, const Clock& clock);

    qint64 offsetMilliseconds() const;
    /// For a moment that was taken earlier, such as the time of an input event; 0 when it lies before the start.
    qint64 offsetMilliseconds(quint64 atNanoseconds) const;

    /// 1, 2, 3 … Only the event recorder asks, so that the numbers follow the order of the events.
    qint64 nextSequence() { return ++sequence_; }

  private:
    const quint64 originNanoseconds_;
    const Clock& clock_;
    std::atomic<qint64> sequence_ = 0;
};
