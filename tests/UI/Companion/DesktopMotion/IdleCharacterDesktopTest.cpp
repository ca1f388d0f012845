#include "Core/Async/Background.h"
#include "Platform/Settings.h"
#include "Style/Style.h"
#include "Support/EventLoop.h"
#include "Support/TemporaryFolder.h"
#include "UI/Companion/DesktopMotion/IdleCharacter.h"
#include "UI/Companion/MotionPlayback/OrvelFrameCanvasView.h"

#include <QGuiApplication>
#include <QProcess>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickWindow>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

void xdotool(const QString& arguments) {
    QProcess process;
    process.start(u"xdotool"_s, arguments.split(u' '));
    waitUntil([&] { return process.state() == QProcess::NotRunning; });
}
void move(QPoint place) { xdotool(u"mousemove %1 %2"_s.arg(place.x()).arg(place.y())); }

/// The character as it is delivered, on a desktop of 1920 x 1080, used by mouse.
class IdleCharacterDesktopTest : public testing::Test {
  protected:
    IdleCharacterDesktopTest() {
        move({1000, 100});
        EXPECT_TRUE(character.show(AppPersona::orvel));
        // It can't be taken hold of before its picture is there.
        const auto* const canvas = window().findChild<OrvelFrameCanvasView*>();
        waitUntil([canvas] { return !canvas->outline().isEmpty(); });
        waitForSize({336, 504});
    }

    static const QQuickWindow& window() {
        return *qobject_cast<QQuickWindow*>(QGuiApplication::topLevelWindows().value(0));
    }
    /// Where the character or its badge is.
    static QRect place() {
        for (const QQuickItem* item : window().contentItem()->childItems()) {
            if (item->isVisible()) return {window().position() + item->position().toPoint(), item->size().toSize()};
        }
        return {};
    }
    static void waitForSize(QSize size) {
        waitUntil([size] { return place().size() == size; });
        runPendingEvents();
    }
    static void press(QPoint point) {
        move(point);
        xdotool(u"mousedown 1"_s);
    }
    static void release() { xdotool(u"mouseup 1"_s); }

    const TemporaryFolder home;
    Settings settings{home.path(u"settings.json")};
    QQmlEngine engine;
    IdleCharacter character{engine, settings};
};

}  // namespace

TEST_F(IdleCharacterDesktopTest, CanBePutAwayAtTheEdgeAndCalledBack) {
    EXPECT_EQ(place(), QRect(100, 476, 336, 504));
    const QPoint head = place().center() - QPoint(0, 120);
    press(head);
    move(head - QPoint(130, 0));
    waitForSize({24, 56});
    EXPECT_EQ(place().x(), 0);
    move(head + QPoint(200, -100));
    waitUntil([] { return place() == QRect(300, 376, 336, 504); });
    move(head - QPoint(130, 0));
    waitForSize({24, 56});
    release();

    move(place().center());
    waitForSize({84, 112});
    const int middle = place().center().y();
    xdotool(u"click 1"_s);
    waitForSize({336, 504});
    EXPECT_EQ(place().x(), 0);
    move({900, middle});
    waitForSize({24, 56});
}

TEST_F(IdleCharacterDesktopTest, LetsGoOfThePointerWhenItIsHidden) {
    const QPoint head = place().center() - QPoint(0, 120);
    press(head);
    move(head + QPoint(100, 0));
    character.hide();
    release();
    EXPECT_TRUE(character.show(AppPersona::orvel));
    waitForSize({336, 504});
    const QPoint before = place().topLeft();
    move(head);
    move({900, 900});
    runPendingEvents();
    EXPECT_EQ(place().topLeft(), before);
}

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    const QGuiApplication application(argc, argv);
    Style::use();
    return endBackgroundWork(RUN_ALL_TESTS());
}
