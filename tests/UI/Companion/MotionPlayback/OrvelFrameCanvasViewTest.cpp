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
        const auto log = [this](auto signal, const char* name) {
            QObject::connect(&canvas, signal, &canvas, [this, name] { events += QString::fromLatin1(name); });
        };
        log(&OrvelFrameCanvasView::dragStarted, "started");
        log(&OrvelFrameCanvasView::dragEnded, "ended");
        log(&OrvelFrameCanvasView::dragCancelled, "click");
        QObject::connect(&canvas, &OrvelFrameCanvasView::objectAction, &canvas,
                         [this](Target object) { events += object == Target::Badge ? u"badge"_s : u"notebook"_s; });
        QObject::connect(&canvas, &OrvelFrameCanvasView::dragMoved, &canvas,
                         [this](QPointF origin, QPointF) { wished = origin; });
        canvas.load(clip, pictures.folder.path());
        waitUntil([this] { return canvas.player().shown() != nullptr; });
        runPendingEvents();
    }

    void mouse(QEvent::Type type, QPointF place) {
        const bool isPressed = type != QEvent::MouseButtonRelease && (type == QEvent::MouseButtonPress || isDown);
        isDown = isPressed;
        QMouseEvent event(type, place, place + window.position(),
                          type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                          isPressed ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
        QCoreApplication::sendEvent(&window, &event);
        runPendingEvents();
    }
    void click(QPointF place) {
        mouse(QEvent::MouseButtonPress, place);
        mouse(QEvent::MouseButtonRelease, place);
    }

    static constexpr QPointF nowhere{100, 50}, notebook{60, 300}, badge{170, 280}, body{5, 390};
    const CharacterPictures pictures;
    const OrvelFrameSequence clip =
        CharacterPictures::sequence(u"orvel-yawn"_s, {pictures.add(u"a.png"_s, Qt::red, {200, 400})});
    QQuickWindow window;
    OrvelFrameCanvasView canvas{window.contentItem()};
    QStringList events;
    QPointF wished;
    bool isDown = false;
};

}  // namespace

TEST_F(OrvelFrameCanvasViewTest, TellsWhatWasClicked) {
    EXPECT_TRUE((canvas.outline() ^ QRegion(0, 200, 200, 200)).isEmpty());
    const std::vector<std::tuple<QPointF, Target, QStringList>> cases{
        {nowhere, Target::None, {}},
        {body, Target::Body, {u"started"_s, u"click"_s}},
        {notebook, Target::Notebook, {u"started"_s, u"click"_s, u"notebook"_s}},
        {badge, Target::Badge, {u"started"_s, u"click"_s, u"badge"_s}},
    };
    for (const auto& [place, target, expected] : cases) {
        events.clear();
        EXPECT_EQ(canvas.target(place), target);
        click(place);
        EXPECT_EQ(events, expected) << place.x();
    }
}

TEST_F(OrvelFrameCanvasViewTest, IsDraggedOnEvenWhenHidden) {
    window.setPosition(300, 300);
    mouse(QEvent::MouseButtonPress, badge);
    mouse(QEvent::MouseMove, badge + QPointF(7, 0));
    EXPECT_EQ(wished, QPointF()) << "so little may be a click";
    EXPECT_TRUE(canvas.isInteracting());
    mouse(QEvent::MouseMove, badge + QPointF(8, 0));
    EXPECT_EQ(wished, QPointF(308, 300));
    canvas.setVisible(false);
    mouse(QEvent::MouseMove, badge + QPointF(100, 10));
    EXPECT_EQ(wished, QPointF(400, 310));
    mouse(QEvent::MouseButtonRelease, badge);
    EXPECT_EQ(events, (QStringList{u"started"_s, u"ended"_s}));
    mouse(QEvent::MouseMove, badge + QPointF(200, 0));
    EXPECT_EQ(wished, QPointF(400, 310));
}

TEST_F(OrvelFrameCanvasViewTest, StandsStillWhileThePointerIsOnAnObject) {
    const auto isHeld = [this] { return canvas.player().isPaused(Reason::hover); };
    int changes = 0;
    QObject::connect(&canvas, &OrvelFrameCanvasView::interactionChanged, &canvas, [&] { ++changes; });
    mouse(QEvent::MouseMove, body);
    EXPECT_FALSE(isHeld());
    mouse(QEvent::MouseMove, notebook);
    EXPECT_TRUE(isHeld());
    mouse(QEvent::MouseMove, badge);
    EXPECT_TRUE(isHeld());
    EXPECT_EQ(changes, 1);
    mouse(QEvent::MouseMove, nowhere);
    EXPECT_FALSE(isHeld());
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
