#include "App/RetentionClock.h"
#include "Support/FakeClock.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace {

class RetentionClockTest : public testing::Test {
  protected:
    /// As the application does it, for some time.
    void use(std::chrono::minutes duration) {
        for (auto minute = 0min; minute < duration; ++minute) {
            retention->surelyPast();
            clock.advance(1min);
        }
    }
    void restartApplication() { retention.emplace(clock, settings); }
    /// How far what may be removed lies behind the calendar.
    std::chrono::nanoseconds delay() { return clock.now() - retention->surelyPast(); }

    const TemporaryFolder folder;
    FakeClock clock;
    Settings settings{folder.path("settings.json")};
    std::optional<RetentionClock> retention{std::in_place, clock, settings};
    const Date start = clock.now();
};

TEST_F(RetentionClockTest, FollowsARightClockWithinHalfADay) {
    EXPECT_LT(retention->surelyPast(), start - std::chrono::years(10)) << "nothing is known yet";
    use(13h);
    for (int hour = 0; hour < 30; ++hour) {
        EXPECT_LE(delay(), 12h + 1min);
        use(1h);
        if (hour % 7 == 0) restartApplication();
    }
    clock.advance(std::chrono::days(30));  // nobody was there
    use(13h);
    EXPECT_LE(delay(), 12h + 1min);
}

TEST_F(RetentionClockTest, RemovesNothingByAClockThatIsWrongForAWhile) {
    use(13h);
    for (const auto error : {std::chrono::days(9), std::chrono::days(-31), std::chrono::days(400)}) {
        for (const bool restarts : {false, true}) {
            const Date now = clock.now();
            clock.setCalendar(now + error);
            if (restarts) restartApplication();
            use(1h);
            EXPECT_LE(retention->surelyPast(), now) << error.count();
            // What is deleted now is kept from now on, or from a little earlier.
            EXPECT_GE(retention->now(), now - 13h) << error.count();
            clock.setCalendar(now + 1h);
            use(1min);
            EXPECT_LE(retention->surelyPast(), now) << error.count();
        }
    }
    use(13h);
    EXPECT_LE(delay(), 12h + 1min) << "and all is as before";
}

}  // namespace
