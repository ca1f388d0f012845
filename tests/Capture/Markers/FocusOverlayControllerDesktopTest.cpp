#include "Capture/Markers/FocusImage.h"
#include "Capture/Markers/FocusOverlayController.h"
#include "Capture/Privacy/CapturePrivacyPolicy.h"
#include "Platform/DesktopSnapshot.h"
#include "Platform/Linux/X11/X11Windows.h"
#include "Platform/ScreenGrabber.h"
#include "Support/FakeClock.h"
#include "Support/Programs.h"

#include <QGuiApplication>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const QRgb mark = FocusImage::markColor.rgb();
const QRgb paper = qRgb(255, 255, 255);

FocusGesture point(QPointF place) {
    return {.kind = FocusGestureKind::point, .displayBounds = QRect(0, 0, 1920, 1080), .points = {place}};
}
QPoint onCircle(QPoint center) { return center + QPoint(0, 24); }

/// A white window that fills the display, and the overlay over it, with and without a compositor.
class FocusOverlayControllerTest : public testing::TestWithParam<bool> {
  protected:
    FocusOverlayControllerTest() {
        const X11Connection x;
        if (GetParam()) compositor.start(u"xcompmgr"_s, {});
        waitUntil([&] { return X11Windows::hasCompositor(x) == GetParam(); });
        overlay.rebuildPanels();
        editor.emplace(applications, u"editor"_s, QStringList{u"-bg"_s, u"white"_s, u"-fullscreen"_s});
    }
    ~FocusOverlayControllerTest() override {
        compositor.kill();
        compositor.waitForFinished();
    }

    static QRgb colorAt(QPoint place) { return DesktopSnapshot().image().pixel(place); }
    static void waitForColor(QPoint place, QRgb color) {
        waitUntil([&] { return colorAt(place) == color; });
    }

    QProcess compositor;
    const RunningApplications applications;
    FakeClock clock;
    FocusOverlayController overlay{clock};
    std::optional<Terminal> editor;
};

TEST_P(FocusOverlayControllerTest, ShowsEachMarkForTwoSeconds) {
    const QPoint first(300, 300), second(600, 300);
    overlay.flash(point(first), 1);
    clock.advance(1s);
    overlay.flash(point(second), 12);
    waitForColor(onCircle(first), mark);
    waitForColor(onCircle(second), mark);
    EXPECT_EQ(colorAt(first), paper) << "what is marked can be seen";
    EXPECT_EQ(applications.windowAt(onCircle(first))->processIdentifier, editor->pid()) << "clicks go through";

    // What the mark covers is in a photo once the window below has drawn it anew.
    const auto grabber = ScreenGrabber::ofDesktop();
    const auto exclude = [](const RunningApplication& one) { return CapturePrivacyPolicy::isExcluded(one); };
    waitUntil(
        [&] { return grabber->grab(5000, exclude).value().displays.front().image.pixel(onCircle(first)) == paper; });

    clock.advance(1s);
    waitForColor(onCircle(first), paper);
    EXPECT_EQ(colorAt(onCircle(second)), mark);
    overlay.stop();
    waitForColor(onCircle(second), paper);
}

TEST_P(FocusOverlayControllerTest, ShowsAnOutlineWhileItIsDrawn) {
    FocusGesture gesture = point({300, 300});
    for (const int y : {400, 500}) {
        gesture.points.emplace_back(300, y);
        overlay.trace(gesture);
        runPendingEvents();
        clock.advance(30ms);
        waitForColor({300, y - 50}, mark);
    }
    EXPECT_EQ(colorAt({300, 350}), mark);
    overlay.trace({});
    waitForColor({300, 350}, paper);
    EXPECT_EQ(colorAt({300, 450}), paper);
}

TEST_P(FocusOverlayControllerTest, FramesEveryDisplay) {
    waitUntil([] { return colorAt({1, 500}) != paper; });
    waitForColor({3, 500}, paper);
    run(u"xrandr"_s, {u"--setmonitor"_s, u"left"_s, u"800/200x1080/200+0+0"_s, u"none"_s});
    waitUntil([] { return colorAt({799, 500}) != paper; });
    run(u"xrandr"_s, {u"--delmonitor"_s, u"left"_s});
    waitForColor({799, 500}, paper);

    run(u"xrandr"_s, {u"--fb"_s, u"1920x1080"_s, u"--output"_s, u"screen"_s, u"--off"_s});
    waitForColor({1, 500}, paper);
    run(u"xrandr"_s, {u"--output"_s, u"screen"_s, u"--auto"_s});
    waitUntil([] { return colorAt({1, 500}) != paper; });
}

INSTANTIATE_TEST_SUITE_P(Compositor, FocusOverlayControllerTest, testing::Bool());

}  // namespace

/// Texts can only be drawn with this kind of application.
int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    const QGuiApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
