#include "Core/Async/Background.h"
#include "Platform/Settings.h"
#include "Style/Style.h"
#include "Support/EventLoop.h"
#include "Support/TemporaryFolder.h"
#include "UI/Companion/DesktopCharacter.h"
#include "UI/Companion/MotionPlayback/OrvelFrameCanvasView.h"

#include <QGuiApplication>
#include <QProcess>
#include <QQmlEngine>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Phase = OrvelCompanionPhase;

namespace {

QString xdotool(const QString& arguments) {
    QProcess process;
    process.start(u"xdotool"_s, arguments.split(u' '));
    waitUntil([&] { return process.state() == QProcess::NotRunning; });
    return QString::fromUtf8(process.readAll()).trimmed();
}
void move(QPoint place) { xdotool(u"mousemove %1 %2"_s.arg(place.x()).arg(place.y())); }
void release() { xdotool(u"mouseup 1"_s); }

OrvelCompanionContent saying(Phase phase) {
    OrvelCompanionContent content;
    content.phase = phase;
    content.isFolderEnabled = content.isBadgeEnabled = content.isEdgeActionEnabled = true;
    if (phase == Phase::completed) content.bubbleID = QUuid::createUuid();
    return content;
}

/// The character as it is delivered, on a desktop of 1920 x 1080, used by mouse. It waits, as long as nothing else is
/// said.
class DesktopCharacterDesktopTest : public testing::Test {
  protected:
    DesktopCharacterDesktopTest() {
        move({1000, 100});
        character.show(AppPersona::orvel, saying(Phase::ready), false);
        // It can't be taken hold of before its picture is there.
        waitUntil([] { return panel().isExposed() && panel().findChild<OrvelFrameCanvasView*>()->hasPicture(); });
        waitForSize({336, 504});
    }

    static const OrvelCompanionPanel& panel() {
        for (const QWindow* window : QGuiApplication::topLevelWindows()) {
            if (const auto* found = qobject_cast<const OrvelCompanionPanel*>(window)) return *found;
        }
        throw std::runtime_error("There is no character.");
    }
    /// Where the character or its badge is.
    static QRect place() { return panel().form().toRect().translated(panel().position()); }
    static void waitForSize(QSize size, std::source_location caller = std::source_location::current()) {
        waitUntil([size] { return place().size() == size; }, caller);
        runPendingEvents();
    }
    static void waitForPlace(QRect wanted, std::source_location caller = std::source_location::current()) {
        waitUntil([wanted] { return place() == wanted; }, caller);
    }

    /// Once the character is there for the pointer, too.
    static void press(QPoint point) {
        move(point);
        const QString window = u"WINDOW="_s + QString::number(panel().winId());
        while (!xdotool(u"getmouselocation --shell"_s).endsWith(window)) runPendingEvents();
        xdotool(u"mousedown 1"_s);
    }

    const TemporaryFolder home;
    Settings settings{home.path(u"settings.json")};
    SystemClock clock;
    QQmlEngine engine;
    DesktopCharacter character{engine, clock, settings};
};

}  // namespace

TEST_F(DesktopCharacterDesktopTest, CanBePutAwayAtTheEdgeAndCalledBack) {
    EXPECT_EQ(place(), QRect(100, 476, 336, 504));
    const QPoint head = place().center() - QPoint(0, 120);
    press(head);
    move(head - QPoint(130, 0));
    waitForSize({24, 56});
    EXPECT_EQ(place().x(), 0);
    move(head + QPoint(200, -100));
    waitForPlace({300, 376, 336, 504});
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

    character.show(AppPersona::orvel, saying(Phase::completed), false);
    waitForSize({336, 504});
    EXPECT_EQ(place().x(), 0) << "it comes out of the edge to tell something";
}

TEST_F(DesktopCharacterDesktopTest, TellsWhoeverPointsAtItHowToPutItAway) {
    move(place().center() - QPoint(0, 120));
    const auto isTold = [] {
        return std::ranges::any_of(QGuiApplication::topLevelWindows(), [](const QWindow* window) {
            const auto texts = window->findChildren<QQuickItem*>();
            return window->isVisible() && std::ranges::any_of(texts, [](const QQuickItem* item) {
                       return item->property("text").toString().contains(u"edge to dock");
                   });
        });
    };
    waitUntil(isTold);
    move({1000, 100});
    waitUntil([&] { return !isTold(); });
}

TEST_F(DesktopCharacterDesktopTest, KnowsAClickFromADrag) {
    std::vector<std::string> pressed;
    QObject::connect(&character, &DesktopCharacter::badgePressed, [&] { pressed.emplace_back("badge"); });
    QObject::connect(&character, &DesktopCharacter::notebookPressed, [&] { pressed.emplace_back("notebook"); });
    const auto& canvas = *panel().findChild<OrvelFrameCanvasView*>();
    const QRect before = place();
    const QPoint badge = canvas.mapToGlobal(canvas.badgeFrame().center()).toPoint();
    press(badge);
    move(badge + QPoint(5, 5));
    release();
    waitUntil([&] { return !pressed.empty(); });
    EXPECT_THAT(pressed, testing::ElementsAre("badge"));

    press(badge);
    move(badge + QPoint(8, 0));
    waitForPlace(before.translated(8, 0));
    move(badge);
    waitForPlace(before);
    release();
    waitUntil([this] { return settings.value<QByteArray>(u"OrvelCompanion.halfBodyOrigin.v2"_s).has_value(); });
    EXPECT_EQ(pressed.size(), 1) << "having moved, it was a drag";
}

TEST_F(DesktopCharacterDesktopTest, StaysInTheHandWhateverHappensMeanwhile) {
    OrvelCompanionContent dismissed = saying(Phase::completed);
    dismissed.isBubbleDismissed = true;
    const struct {
        const char* name;
        std::function<void()> before, meanwhile;
        bool isShown;
    } cases[] = {
        {"its bubble ends", [&] { character.show(AppPersona::orvel, saying(Phase::completed), false); },
         [&] { character.show(AppPersona::orvel, dismissed, false); }, true},
        {"it has something to tell", [] {}, [&] { character.show(AppPersona::orvel, saying(Phase::completed), false); },
         true},
        {"another window takes it over", [] {}, [&] { character.hide(); }, false},
        {"a recording begins", [] {}, [&] { character.show(AppPersona::orvel, saying(Phase::recording), true); }, true},
    };
    QPoint corner(100, 476);
    for (const auto& [name, before, meanwhile, isShown] : cases) {
        SCOPED_TRACE(name);
        character.show(AppPersona::orvel, saying(Phase::ready), false);
        before();
        waitForPlace({corner, QSize(336, 504)});
        runPendingEvents();
        const QPoint head = place().center() - QPoint(0, 120);
        press(head);
        move(head + QPoint(150, -20));
        corner += QPoint(150, -20);
        waitForPlace({corner, QSize(336, 504)});
        meanwhile();
        runPendingEvents();
        EXPECT_EQ(place(), QRect(corner, QSize(336, 504)));
        EXPECT_TRUE(panel().isVisible());
        move(head + QPoint(200, -20));
        corner += QPoint(50, 0);
        waitForPlace({corner, QSize(336, 504)});
        release();
        waitUntil([isShown] { return !panel().isHeld() && panel().isVisible() == isShown; });
    }
    waitForSize({160, 74});
    character.show(AppPersona::orvel, saying(Phase::ready), false);
    waitForPlace({corner, QSize(336, 504)});
    character.hide();
    character.show(AppPersona::orvel, saying(Phase::ready), false);
    waitForPlace({corner, QSize(336, 504)});
}

TEST_F(DesktopCharacterDesktopTest, LeavesARecordingsBadgeWhereItWasDropped) {
    character.show(AppPersona::orvel, saying(Phase::recording), true);
    waitForPlace({1760, 503, 160, 74});
    press(place().center());
    move({300, 200});
    waitUntil([] { return place().contains(300, 200); });
    release();
    const QRect dropped(0, 164, 160, 74);
    waitForPlace(dropped);
    OrvelCompanionContent later = saying(Phase::recording);
    later.edgeStatusText = u"00:07"_s;
    character.show(AppPersona::orvel, later, true);
    runPendingEvents();
    EXPECT_EQ(place(), dropped);
    character.hide();
    character.show(AppPersona::orvel, later, true);
    waitForPlace(dropped);
}

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    const QGuiApplication application(argc, argv);
    Style::use();
    return endBackgroundWork(RUN_ALL_TESTS());
}
