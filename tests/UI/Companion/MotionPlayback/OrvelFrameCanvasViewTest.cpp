#include "Support/CharacterPictures.h"
#include "Support/QmlWindow.h"
#include "UI/Companion/MotionPlayback/ObjectOutline.h"
#include "UI/Companion/MotionPlayback/OrvelFrameCanvasView.h"

#include <QMouseEvent>

using namespace Qt::StringLiterals;
using Target = OrvelFrameCanvasView::Target;
using Reason = OrvelPlaybackClock::PauseReason;

TEST(ObjectOutline, LeavesRoomToAimAtASmallObject) {
    // In a picture of 1000 x 1000, so that points are thousandths
    const QRectF picture(0, 0, 1000, 1000);
    const auto box = [](double width, double height) {
        const double right = 0.5 + width / 1000, bottom = 0.5 + height / 1000;
        return OrvelFrameSequence::Points{{0.5, 0.5}, {right, 0.5}, {right, bottom}, {0.5, bottom}};
    };
    const std::vector<std::tuple<double, double, double>> cases{{10, 10, 17}, {60, 20, 12}, {44, 50, 0}};
    for (const auto& [width, height, reach] : cases) {
        const auto isHit = [&](double left) {
            return ObjectOutline::contains({500 - left, 500 + height / 2}, box(width, height), picture);
        };
        EXPECT_TRUE(isHit(reach - 0.5)) << width;
        EXPECT_FALSE(isHit(reach + 0.5)) << width;
    }
    EXPECT_FALSE(ObjectOutline::contains({0, 0}, {}, picture));
    EXPECT_EQ(ObjectOutline::frame(box(10, 10), picture), QRectF(483, 483, 44, 44));
}

namespace {

/// The character fills a window: nothing above y = 200, then the notebook on the left, the badge on the right.
class OrvelFrameCanvasViewTest : public testing::Test {
  protected:
    OrvelFrameCanvasViewTest() {
        window.resize(200, 400);
        window.show();
        canvas.setSize(window.size());
        canvas.load(clip, pictures.folder.path());
        waitUntil([this] { return canvas.player().shown() != nullptr; });
        runPendingEvents();
    }

    void point(QPointF place) {
        QMouseEvent event(QEvent::MouseMove, place, place + window.position(), Qt::NoButton, Qt::NoButton,
                          Qt::NoModifier);
        QCoreApplication::sendEvent(&window, &event);
        runPendingEvents();
    }

    static constexpr QPointF nowhere{100, 50}, notebook{60, 300}, badge{170, 280}, body{5, 390};
    const CharacterPictures pictures;
    const OrvelFrameSequence clip =
        CharacterPictures::sequence(u"orvel-yawn"_s, {pictures.add(u"a.png"_s, Qt::red, {200, 400})});
    QQuickWindow window;
    OrvelFrameCanvasView canvas{window.contentItem()};
};

}  // namespace

TEST_F(OrvelFrameCanvasViewTest, TellsWhatLiesUnderAPoint) {
    EXPECT_TRUE((canvas.outline() ^ QRegion(0, 200, 200, 200)).isEmpty());
    EXPECT_EQ(canvas.target(nowhere), Target::None);
    EXPECT_EQ(canvas.target(body), Target::Body);
    EXPECT_EQ(canvas.target(notebook), Target::Notebook);
    EXPECT_EQ(canvas.target(badge), Target::Badge);
}

TEST_F(OrvelFrameCanvasViewTest, StandsStillWhileThePointerIsOnAnObject) {
    const auto isHeld = [this] { return canvas.player().isPaused(Reason::hover); };
    int changes = 0;
    QObject::connect(&canvas, &OrvelFrameCanvasView::interactionChanged, &canvas, [&] { ++changes; });
    point(body);
    EXPECT_FALSE(isHeld());
    point(notebook);
    EXPECT_TRUE(isHeld());
    point(badge);
    EXPECT_TRUE(isHeld());
    EXPECT_EQ(changes, 1);
    point(nowhere);
    EXPECT_FALSE(isHeld());
    EXPECT_FALSE(canvas.isInteracting());

    canvas.setHeld(true);
    EXPECT_TRUE(canvas.isInteracting());
    EXPECT_TRUE(canvas.player().isPaused(Reason::dragging));
    canvas.setHeld(false);
    EXPECT_FALSE(canvas.isInteracting());

    window.hide();
    EXPECT_TRUE(canvas.player().isPaused(Reason::hidden));
    window.show();
    EXPECT_FALSE(canvas.player().isPaused(Reason::hidden));
}

TEST(CharacterCanvas, LetsTheKeyboardReachWhatTheCharacterHolds) {
    const CharacterPictures pictures;
    QmlWindow window("CharacterCanvas { width: 200; height: 400 }");
    auto* const canvas = QGuiApplication::focusWindow()->findChild<OrvelFrameCanvasView*>();
    ASSERT_TRUE(canvas);
    std::vector<Target> pressed;
    QObject::connect(canvas, &OrvelFrameCanvasView::objectAction, canvas, [&](Target t) { pressed.push_back(t); });
    canvas->load(CharacterPictures::sequence(u"orvel-yawn"_s, {pictures.add(u"a.png"_s, Qt::red)}),
                 pictures.folder.path());
    waitUntil([&] { return !canvas->badgeFrame().isEmpty(); });

    window.press(Qt::Key_Tab);
    EXPECT_TRUE(canvas->player().isPaused(Reason::focus));
    window.press(Qt::Key_Space);
    window.press(Qt::Key_Tab);
    window.press(Qt::Key_Return);
    EXPECT_EQ(pressed, (std::vector{Target::Badge, Target::Notebook}));
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
