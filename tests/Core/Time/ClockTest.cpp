#include "Core/Time/Clock.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;

TEST(ClockTest, SleepsNoShorterThanAsked) {
    SystemClock clock;
    for (const std::chrono::nanoseconds duration : {-5ns, 0ns, 1ns, 1'900'000ns, 20'000'000ns}) {
        const auto start = clock.monotonic();
        runAsync(clock.sleep(duration));
        EXPECT_GE(clock.monotonic() - start, duration);
    }
}

TEST(ClockTest, FakeTimeWakesEachSleeperAtItsMoment) {
    FakeClock clock;
    AsyncScope scope;
    std::chrono::nanoseconds lastTick{};
    int ticks = 0;
    scope.start([&]() -> Async<> {
        for (;;) {
            co_await clock.sleep(100ms);
            lastTick = clock.monotonic();
            ++ticks;
        }
    });
    clock.advance(30min);
    EXPECT_EQ(ticks, 18'000);
    EXPECT_EQ(lastTick, 30min);
}
