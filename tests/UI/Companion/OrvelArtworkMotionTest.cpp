#include "Support/FakeClock.h"
#include "UI/Companion/OrvelArtworkMotion.h"

#include <gmock/gmock.h>
#include <set>

using namespace std::chrono_literals;

namespace {

class ArtworkMotionTest : public testing::Test {
  protected:
    ArtworkMotionTest() { motion.setProperty("size", QSizeF(336, 504)); }

    /// How far the top of the character is from where it would be at rest.
    double lean() const { return motion.matrix().map(QPointF(168, 0)).x() - 168; }

    FakeClock clock;
    OrvelArtworkMotion motion{clock, AppPersona::orvel};
};

TEST_F(ArtworkMotionTest, DoesSomethingByItselfWhileItWaits) {
    std::set<QString> seen;
    QObject::connect(&motion, &OrvelArtworkMotion::assetNameChanged, [&] { seen.insert(motion.assetName()); });
    clock.advance(1min);
    EXPECT_THAT(seen, testing::IsEmpty()) << "nobody could see it";

    motion.setConditions({.isShown = true});
    clock.advance(7900ms);
    EXPECT_THAT(seen, testing::IsEmpty());
    clock.advance(10min);
    EXPECT_GE(seen.size(), 4);

    motion.perform(OrvelMotionPose::completed);
    EXPECT_EQ(motion.assetName(), QStringLiteral("OrvelMotion_completed"));
    seen.clear();
    clock.advance(1min);
    EXPECT_THAT(seen, testing::IsEmpty()) << "it has something to tell";

    motion.perform({});
    motion.setConditions({.isShown = true, .reducesMotion = true});
    seen.clear();
    clock.advance(1min);
    EXPECT_THAT(seen, testing::IsEmpty());
}

TEST_F(ArtworkMotionTest, DrawsNoPicturesWhileNothingMoves) {
    int frames = 0;
    motion.setConditions({.isShown = true});
    motion.perform(OrvelMotionPose::completed);
    QObject::connect(&motion, &OrvelArtworkMotion::moved, [&] { ++frames; });
    clock.advance(1s);
    EXPECT_GT(frames, 50);
    const QMatrix4x4 end = motion.matrix();
    frames = 0;
    clock.advance(1min);
    EXPECT_LE(frames, 1);
    EXPECT_TRUE(qFuzzyCompare(motion.matrix(), end));
}

TEST_F(ArtworkMotionTest, HangsFromThePointerAndSwingsBack) {
    motion.setConditions({.isShown = true});
    motion.perform(OrvelMotionPose::failed);
    clock.advance(2s);
    double x = 0, widest = 0, last = 0;
    for (int step = 0; step < 30; ++step) {
        motion.carry(x += 15);
        clock.advance(16ms);
        EXPECT_LT(std::abs(lean() - last), 20) << "it never jumps";
        last = lean();
        widest = std::max(widest, std::abs(last));
    }
    EXPECT_GT(widest, 20);
    EXPECT_EQ(motion.assetName(), QStringLiteral("OrvelCompanion"));
    motion.putDown();
    clock.advance(330ms);
    EXPECT_LT(std::abs(lean()), 2) << "the next picture takes over from here";
    clock.advance(20ms);
    EXPECT_EQ(motion.assetName(), QStringLiteral("OrvelMotion_failed"));
}

TEST(OrvelGazeTracker, FollowsThePointerWithoutTrembling) {
    const QPointF head(500, 500);
    OrvelGazeTracker gaze;
    const auto lookAt = [&](QPointF pointer) {
        for (int step = 0; step < 60; ++step) gaze.update(pointer, head, 0.033, false);
        return std::pair(gaze.cell().column, gaze.cell().row);
    };
    const std::pair ahead(2, 2);
    EXPECT_EQ(lookAt(head), ahead);
    EXPECT_EQ(lookAt({2000, 500}), std::pair(4, 2));
    EXPECT_EQ(lookAt({500, 0}), std::pair(2, 0)) << "up";
    EXPECT_EQ(lookAt(head), ahead);
    EXPECT_EQ(lookAt({500 + 0.3 * 300, 500}), ahead) << "nearly the next one, but not enough to turn";
    EXPECT_EQ(lookAt({500 + 0.33 * 300, 500}), std::pair(3, 2));
}

}  // namespace
