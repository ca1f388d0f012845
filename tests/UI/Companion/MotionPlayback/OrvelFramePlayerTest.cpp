#include "Support/CharacterPictures.h"
#include "Support/FakeClock.h"
#include "UI/Companion/MotionPlayback/OrvelFramePlayer.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Reason = OrvelPlaybackClock::PauseReason;

TEST(OrvelFrameTimeline, TellsWhichFrameIsDue) {
    OrvelFrameTimeline timeline;
    EXPECT_EQ(timeline.index(1, true), 0);
    timeline.boundaries = {0.1, 0.3, 0.6};
    const double nan = std::nan(""), infinite = HUGE_VAL;
    const std::vector<std::tuple<double, bool, int>> cases{
        {0.05, false, 0}, {0.1, false, 1}, {0.35, false, 2},       {0.6, false, 3},
        {0.65, true, 0},  {0.7, true, 1},  {0.6 - 1e-11, true, 3}, {0, false, 0},
        {-1, true, 0},    {nan, false, 0}, {infinite, false, 0},
    };
    for (const auto& [time, looping, index] : cases) EXPECT_EQ(timeline.index(time, looping), index) << time;
}

TEST(OrvelPlaybackClock, RunsOnlyWhenNothingHoldsIt) {
    OrvelPlaybackClock clock(4);
    clock.pause(Reason::user, 10);
    clock.pause(Reason::hover, 15);
    EXPECT_EQ(clock.elapsed(100), 6);
    clock.resume(Reason::hover, 17);
    clock.resume(Reason::focus, 18);
    EXPECT_EQ(clock.elapsed(100), 6);
    clock.resume(Reason::user, 20);
    EXPECT_EQ(clock.elapsed(21), 7);
    clock.pause(Reason::user, 19);
    EXPECT_EQ(clock.elapsed(100), 6) << "time that runs backwards counts as none";
}

namespace {

class OrvelFramePlayerTest : public testing::Test {
  protected:
    OrvelFramePlayerTest() {
        QObject::connect(&player, &OrvelFramePlayer::completed, &player, [this] { ++completions; });
        QObject::connect(&player, &OrvelFramePlayer::resourceFailed, &player,
                         [this](const QString& text) { failure = text; });
    }

    void load(const OrvelFrameSequence& sequence) {
        player.load(sequence, pictures.folder.path(), 768);
        waitUntil([this] { return player.shown() != nullptr; });
        waitForPictures();
    }
    void waitForPictures() {
        waitUntil([this] { return store.metrics().decodes + store.metrics().failures >= 3; });
        runPendingEvents();
    }
    int shownAfter(std::chrono::milliseconds time) {
        clock.advance(time);
        return player.shown()->index;
    }

    const CharacterPictures pictures;
    const OrvelFrameSequence clip = CharacterPictures::sequence(
        u"orvel-yawn"_s,
        {pictures.add(u"a.png"_s, Qt::red), pictures.add(u"b.png"_s, Qt::green), pictures.add(u"c.png"_s, Qt::blue)});
    FakeClock clock;
    OrvelDecodedFrameStore store{1 << 24};
    OrvelFramePlayer player{clock, store};
    int completions = 0;
    QString failure;
};

}  // namespace

TEST_F(OrvelFramePlayerTest, PlaysAClipOnceToItsEnd) {
    load(clip);
    EXPECT_EQ(shownAfter(1s), 0) << "it waits to be started";
    player.togglePlayback();
    EXPECT_EQ(shownAfter(150ms), 1);
    player.pause(Reason::hover);
    EXPECT_EQ(shownAfter(10s), 1);
    player.resume(Reason::hover);
    EXPECT_EQ(shownAfter(100ms), 2);
    EXPECT_EQ(completions, 0);
    EXPECT_EQ(shownAfter(100ms), 3);
    EXPECT_EQ(completions, 1);
    EXPECT_EQ(player.metrics().submissions, 4);
    EXPECT_EQ(player.metrics().bufferWaits, 1) << "only the first picture wasn't there";

    player.togglePlayback();
    EXPECT_EQ(shownAfter(50ms), 0);
    EXPECT_EQ(shownAfter(300ms), 3);
    EXPECT_EQ(completions, 1);
}

TEST_F(OrvelFramePlayerTest, PlaysOnAndOnWhenItLoops) {
    player.loops = true;
    load(clip);
    player.togglePlayback();
    EXPECT_EQ(shownAfter(350ms), 0);
    EXPECT_EQ(shownAfter(100ms), 1);
    EXPECT_EQ(shownAfter(1s), 2);
    EXPECT_EQ(completions, 0);
}

TEST_F(OrvelFramePlayerTest, GoesFromPictureToPicture) {
    load(clip);
    player.step(-1);
    EXPECT_EQ(player.shown()->index, 0);
    player.step(2);
    EXPECT_EQ(player.shown()->index, 2);
    player.step(5);
    runPendingEvents();
    EXPECT_EQ(player.shown()->index, 3);
    EXPECT_EQ(completions, 1);
}

TEST_F(OrvelFramePlayerTest, StopsAtADamagedPictureAndShowsTheFallback) {
    pictures.folder.write(u"b.png"_s, "damaged");
    load(clip);
    player.togglePlayback();
    clock.advance(150ms);
    waitUntil([this] { return !failure.isEmpty(); });
    EXPECT_EQ(failure, u"资源验收失败，已停止动作：mismatchedHash"_s);
    EXPECT_EQ(player.metrics().resourceFailures, QStringList{u"b.png: mismatchedHash"_s});
    EXPECT_EQ(shownAfter(10s), -1);
    EXPECT_EQ(completions, 0);
}

TEST_F(OrvelFramePlayerTest, StandsOnTheFirstPictureWithReducedMotion) {
    load(clip);
    player.togglePlayback();
    EXPECT_EQ(shownAfter(250ms), 2);
    player.setReducesMotion(true);
    EXPECT_EQ(shownAfter(10s), 0);
    player.setReducesMotion(false);
    EXPECT_EQ(shownAfter(150ms), 1);
}

TEST_F(OrvelFramePlayerTest, ForgetsEverythingWhenItStops) {
    load(clip);
    player.togglePlayback();
    clock.advance(50ms);
    player.stop();
    EXPECT_FALSE(player.shown());
    EXPECT_EQ(store.metrics().residentBytes, 0);
    clock.advance(10s);
    EXPECT_EQ(completions, 0);

    OrvelFrameSequence invalid = clip;
    invalid.id.clear();
    load(clip);
    EXPECT_THROW(player.load(invalid, pictures.folder.path(), 768), OrvelFrameSequence::ValidationError);
    EXPECT_EQ(player.sequence()->id, clip.id);
}
