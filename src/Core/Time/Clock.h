#pragma once

#include "Core/Async/Async.h"
#include "Core/Time/Date.h"

/// Tells the time, so that tests can put their own in its place.
///
/// Reading it is allowed from any thread, sleeping from coroutines.
class Clock {
  public:
    Clock() = default;
    Clock(const Clock&) = delete;
    Clock& operator=(const Clock&) = delete;
    virtual ~Clock() = default;

    /// The calendar's time, which the user or the network may set back.
    virtual Date now() const = 0;

    /// Time since the computer started, without the time it slept. All moments of a recording lie on this line, those
    /// of input events too.
    virtual std::chrono::nanoseconds monotonic() const = 0;

    /// The same with the time it slept: for what must be over after a night, such as a reminder.
    virtual std::chrono::nanoseconds sinceBoot() const = 0;

    /// When this moment of monotonic() was by the calendar.
    Date dateOf(std::chrono::nanoseconds moment) const { return now() - (monotonic() - moment); }

    /// Waits until monotonic() has advanced by this much.
    virtual Async<> sleep(std::chrono::nanoseconds duration) = 0;

    /// The same, but up to a tenth of a second less. For who looks at something again and again: all of them wake the
    /// program at the same moments, and it can rest in between.
    Async<> sleepInStep(std::chrono::nanoseconds duration);
};

class SystemClock final : public Clock {
  public:
    Date now() const override;
    std::chrono::nanoseconds monotonic() const override;
    std::chrono::nanoseconds sinceBoot() const override;
    Async<> sleep(std::chrono::nanoseconds duration) override;
};
