#include "Capture/Markers/FocusEventTapController.h"
#include "Support/FailureText.h"
#include "Support/FakeInputTap.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

class FocusEventTapControllerTest : public testing::Test {
  protected:
    FocusEventTapControllerTest() {
        controller.start([this](FocusGesture gesture) { gestures.push_back(std::move(gesture)); },
                         [this](const std::optional<FocusGesture>& gesture) { progress = gesture; },
                         [this](const CaptureFailure& failure) { failures.push_back(failure); });
    }

    /// True when no program gets the event.
    bool send(ObservedInputKind kind, QPoint location, Qt::KeyboardModifiers modifiers = Qt::ControlModifier) {
        now += 10ms;
        return tap->interceptor({.kind = kind,
                                 .time = now,
                                 .location = location,
                                 .modifiers = modifiers,
                                 .buttonNumber = ObservedInputEvent::rightButton,
                                 .target = target,
                                 .frontmost = editor});
    }
    bool press(QPoint location) { return send(ObservedInputKind::pointerDown, location); }
    void drag(QPoint location) { send(ObservedInputKind::pointerDragged, location); }
    void release(QPoint location) { send(ObservedInputKind::pointerUp, location); }

    const DesktopDisplay display{7, QRect(0, 0, 1920, 1080)};
    const RunningApplication editor{.processIdentifier = 42, .bundleIdentifier = u"org.gnome.TextEditor"_s};
    const RunningApplication passwords{.processIdentifier = 43, .bundleIdentifier = u"org.keepassxc.KeePassXC"_s};
    std::optional<RunningApplication> target = editor;
    std::chrono::nanoseconds now = 1h;
    std::vector<FocusGesture> gestures;
    std::optional<FocusGesture> progress;
    std::vector<CaptureFailure> failures;
    const std::shared_ptr<FakeInputTap> tap = std::make_shared<FakeInputTap>();
    FocusEventTapController controller{tap, [this](QPointF) { return display; }};
};

TEST_F(FocusEventTapControllerTest, MarksAPointWithTheApplicationInFront) {
    EXPECT_TRUE(press({100, 100}));
    release({100, 100});
    ASSERT_THAT(gestures, SizeIs(1));
    const FocusGesture expected{
        .id = gestures[0].id,
        .kind = FocusGestureKind::point,
        .displayID = 7,
        .displayBounds = display.bounds,
        .points = {{100, 100}, {100, 100}},
        .startedAtNanoseconds = 3'600'010'000'000,
        .endedAtNanoseconds = 3'600'020'000'000,
        .originProcessIdentifier = 42,
        .originBundleIdentifier = editor.bundleIdentifier,
    };
    EXPECT_EQ(gestures[0], expected);
}

TEST_F(FocusEventTapControllerTest, TellsWhenTheDisplayHasGone) {
    tap->lost();
    ASSERT_THAT(failures, SizeIs(1));
    EXPECT_EQ(failures[0].channel, CaptureChannel::focus);
}

TEST_F(FocusEventTapControllerTest, OutlinesARegionWithoutTinySteps) {
    press({100, 100});
    for (const int x : {101, 102, 103, 108, 100}) drag({x, 100});
    EXPECT_THAT(progress.value().points, SizeIs(4)) << "shown while it is drawn";
    release({101, 100});
    EXPECT_FALSE(progress);
    EXPECT_EQ(gestures.at(0).kind, FocusGestureKind::region);
    EXPECT_THAT(gestures[0].points, ElementsAre(QPointF(100, 100), QPointF(102, 100), QPointF(108, 100),
                                                QPointF(100, 100), QPointF(101, 100)));
    press({100, 100});
    release({107, 100});
    EXPECT_EQ(gestures.at(1).kind, FocusGestureKind::point);
}

TEST_F(FocusEventTapControllerTest, GivesAGestureUp) {
    const std::pair<const char*, std::function<void()>> reasons[] = {
        {"Escape", [this] { send(ObservedInputKind::keyDown, {100, 100}); }},
        {"Control let go", [this] { send(ObservedInputKind::pointerDragged, {130, 100}, {}); }},
        {"a password manager",
         [this] {
             target = passwords;
             drag({130, 100});
             target = editor;
         }},
    };
    for (const auto& [reason, act] : reasons) {
        EXPECT_TRUE(press({100, 100}));
        drag({110, 100});
        act();
        EXPECT_FALSE(progress) << reason;
        drag({150, 100});
        release({150, 100});
        EXPECT_THAT(gestures, IsEmpty()) << reason;
    }
    press({100, 100});
    send(ObservedInputKind::pointerUp, {100, 100}, {});
    EXPECT_THAT(gestures, IsEmpty()) << "Control let go before the button";
}

TEST_F(FocusEventTapControllerTest, LeavesPasswordManagersAlone) {
    target = passwords;
    EXPECT_FALSE(press({100, 100}));
}

TEST_F(FocusEventTapControllerTest, TellsTheUserWhoHasTheGesture) {
    tap->refuses = true;
    const QString message = failureTextOf([this] { controller.start({}, {}, {}); });
    EXPECT_THAT(message.toStdString(), testing::StartsWith("Another program has taken Ctrl + right-click"));
}

}  // namespace
