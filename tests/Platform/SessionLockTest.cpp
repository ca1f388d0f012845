#include "Platform/SessionLock.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

TEST(SessionLock, CoversEachLockedTimeFromTheKeyUntilNothingIsSeenOfIt) {
    EXPECT_FALSE(SessionLock::covers(10s));
    SessionLock::note(false, 5s);  // as the desktop answers at first
    SessionLock::note(true, 10s);
    SessionLock::note(true, 11s);
    EXPECT_FALSE(SessionLock::covers(9s));
    EXPECT_TRUE(SessionLock::covers(10s - SessionLock::noticeDelay));
    EXPECT_TRUE(SessionLock::covers(24h));

    SessionLock::note(false, 20s);
    SessionLock::note(false, 20s + SessionLock::fading / 2);
    EXPECT_TRUE(SessionLock::covers(20s + SessionLock::fading - 1ns));
    EXPECT_TRUE(SessionLock::takesInput(20s - 1ns));
    EXPECT_FALSE(SessionLock::takesInput(20s)) << "the user's windows get it";
    EXPECT_FALSE(SessionLock::covers(20s + SessionLock::fading));
    EXPECT_FALSE(SessionLock::coversAnyOf(1s, 9s));
    EXPECT_TRUE(SessionLock::coversAnyOf(9s, 30s));

    SessionLock::note(true, 40s);
    SessionLock::note(false, 50s);
    SessionLock::note(true, 50s + SessionLock::fading / 2);
    EXPECT_TRUE(SessionLock::covers(24h));
    EXPECT_TRUE(SessionLock::takesInput(24h));
    EXPECT_EQ(SessionLock::times().size(), 2u) << "it was never seen unlocked in between";
}
