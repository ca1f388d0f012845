#pragma once

#include "Core/Async/Promise.h"
#include "Core/Time/Clock.h"
#include "Support/EventLoop.h"

#include <atomic>
#include <map>

/// Time that moves only when the test says so.
class FakeClock final : public Clock {
  public:
    explicit FakeClock(Date now = Date(std::chrono::sys_days{std::chrono::year(2025) / 3 / 4})) : start_(now) {}

    Date now() const override { return start_ + monotonic(); }
    /// What the user or the network may do at any time.
    void setCalendar(Date now) { start_ = now - monotonic(); }
    std::chrono::nanoseconds monotonic() const override { return elapsed_; }
    std::chrono::nanoseconds sinceBoot() const override { return monotonic(); }

    Async<> sleep(std::chrono::nanoseconds duration) override {
        if (duration <= std::chrono::nanoseconds(0)) co_return;
        const Promise<> over;
        sleepers_.emplace(monotonic() + duration, over);
        co_await over.future();
    }

    /// Lets time pass. Each sleeper wakes at its moment, and runs until its next wait before time goes on.
    void advance(std::chrono::nanoseconds duration) {
        const std::chrono::nanoseconds end = monotonic() + duration;
        runPendingEvents();
        while (!sleepers_.empty() && sleepers_.begin()->first <= end) {
            elapsed_ = sleepers_.begin()->first;
            sleepers_.extract(sleepers_.begin()).mapped().resolve();
            runPendingEvents();
        }
        elapsed_ = end;
    }

  private:
    Date start_;
    std::atomic<std::chrono::nanoseconds> elapsed_{std::chrono::nanoseconds(0)};
    std::multimap<std::chrono::nanoseconds, Promise<>> sleepers_;
};
