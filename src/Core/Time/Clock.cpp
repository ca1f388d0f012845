#include "Core/Time/Clock.h"

#include "Core/Async/NextSignal.h"

#include <QTimer>

#include <algorithm>
#include <time.h>

using namespace std::chrono_literals;

namespace {

std::chrono::nanoseconds read(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

}  // namespace

Date SystemClock::now() const { return Date(read(CLOCK_REALTIME)); }
std::chrono::nanoseconds SystemClock::monotonic() const { return read(CLOCK_MONOTONIC); }
std::chrono::nanoseconds SystemClock::sinceBoot() const { return read(CLOCK_BOOTTIME); }

Async<> SystemClock::sleep(std::chrono::nanoseconds duration) {
    const auto start = monotonic();
    QTimer timer;
    timer.setSingleShot(true);
    timer.setTimerType(Qt::PreciseTimer);
    // Timers count whole milliseconds, at most 24 days of them.
    for (auto left = duration; left > 0ns; left = duration - (monotonic() - start)) {
        Async<> elapsed = nextSignal(timer, &QTimer::timeout);
        timer.start(std::chrono::ceil<std::chrono::milliseconds>(std::min<std::chrono::nanoseconds>(left, 24h)));
        co_await std::move(elapsed);
    }
}
