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

TEST(ClockTest, WakesAllAtOnceWhoSleepInStep) {
    FakeClock clock;
    AsyncScope scope;
    std::vector<std::chrono::nanoseconds> ticks;
    const auto lookEach = [&](std::chrono::milliseconds pause) -> Async<> {
        for (;;) {
            co_await clock.sleepInStep(pause);
            ticks.push_back(clock.monotonic());
        }
    };
    clock.advance(1030ms);
    scope.start(lookEach(100ms));
    clock.advance(50ms);
    scope.start(lookEach(200ms));
    clock.advance(300ms);
    EXPECT_THAT(ticks, testing::ElementsAre(1100ms, 1200ms, 1200ms, 1300ms));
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
