#include "Capture/Screen/ScreenHeartbeatScheduler.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using enum ScreenHeartbeatKind;

namespace {

const ScreenCapturePolicy policy;

TEST(ScreenHeartbeatScheduler, BeatsOnAStillScreen) {
    ScreenHeartbeatScheduler scheduler(policy);
    EXPECT_THAT(scheduler.noteSample(14'999, false), IsEmpty());
    EXPECT_THAT(scheduler.noteSample(15'000, false), ElementsAre(metadata));
    EXPECT_THAT(scheduler.noteSample(29'999, false), IsEmpty());
    EXPECT_THAT(scheduler.noteSample(60'000, false), ElementsAre(metadata, periodicVisual));

    scheduler.markVisualRetry();
    scheduler.recordVisualEvidence(60'000);
    EXPECT_THAT(scheduler.noteSample(61'000, false), IsEmpty());
    scheduler.markVisualRetry();
    EXPECT_THAT(scheduler.noteSample(62'000, false), ElementsAre(periodicVisual));
    EXPECT_THAT(scheduler.noteSample(63'000, false), ElementsAre(periodicVisual)) << "until it succeeds";
}

/// When the screen changes every two seconds from the first second on, but for what happens after ten of them.
qint64 firstPictureAtMs(qint64 pauseMs, bool isStillInBetween) {
    ScreenHeartbeatScheduler scheduler(policy);
    for (qint64 atMs = 1000;; atMs += 2000) {
        if (atMs == 11'000) {
            if (isStillInBetween) scheduler.noteSample(atMs - 1, false);
            atMs += pauseMs;
        }
        const auto due = scheduler.noteSample(atMs, true);
        if (!due.empty() && due.back() != metadata) {
            EXPECT_EQ(due.back(), activeWithoutKeyframe);
            return atMs;
        }
    }
}

TEST(ScreenHeartbeatScheduler, WantsAPictureWhenTheScreenKeepsChanging) {
    EXPECT_EQ(firstPictureAtMs(0, false), 17'000);
    EXPECT_EQ(firstPictureAtMs(500, false), 17'500) << "2500 ms are no pause yet";
    EXPECT_EQ(firstPictureAtMs(501, false), 27'501) << "a new run";
    EXPECT_EQ(firstPictureAtMs(0, true), 27'000) << "a new run";
}

}  // namespace
