#include "Core/Time/Clock.h"

#include "Core/Async/AsyncRun.h"

#include <algorithm>
#include <time.h>

using namespace std::chrono_literals;

namespace {

std::chrono::nanoseconds read(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

/// What a sleeping coroutine awaits. Its timer wakes it itself: a promise would cost a second pass through the event
/// queue, and a recording sleeps some dozen times a second.
class Timer {
  public:
    using EndsWithItsCoroutine = void;

    explicit Timer(std::chrono::milliseconds duration) : duration_(duration) {}
    Timer(const Timer&) = delete;
    Timer& operator=(const Timer&) = delete;
    ~Timer() {
        if (run_) run_->killTimer(timer_);
    }

    bool await_ready() const noexcept { return false; }
    template <typename Caller>
    void await_suspend(std::coroutine_handle<Caller> caller) {
        run_ = caller.promise().run;
        run_->waitIn(caller);
        timer_ = run_->startTimer(duration_, Qt::PreciseTimer);
    }
    void await_resume() const noexcept {}

  private:
    const std::chrono::milliseconds duration_;
    AsyncRun* run_ = nullptr;
    int timer_ = 0;
};

}  // namespace

Async<> Clock::sleepInStep(std::chrono::nanoseconds duration) { return sleep(duration - monotonic() % 100ms); }

Date SystemClock::now() const { return Date(read(CLOCK_REALTIME)); }
std::chrono::nanoseconds SystemClock::monotonic() const { return read(CLOCK_MONOTONIC); }
std::chrono::nanoseconds SystemClock::sinceBoot() const { return read(CLOCK_BOOTTIME); }

Async<> SystemClock::sleep(std::chrono::nanoseconds duration) {
    const auto start = monotonic();
    // Timers count whole milliseconds, at most 24 days of them.
    for (auto left = duration; left > 0ns; left = duration - (monotonic() - start)) {
        co_await Timer(std::chrono::ceil<std::chrono::milliseconds>(std::min<std::chrono::nanoseconds>(left, 24h)));
    }
}
