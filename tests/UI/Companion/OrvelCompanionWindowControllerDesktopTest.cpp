#include "Core/Async/Background.h"
#include "Platform/SecondClick.h"
#include "Platform/Settings.h"
#include "Style/Style.h"
#include "Style/UserHands.h"
#include "Support/EventLoop.h"
#include "Support/TemporaryFolder.h"
#include "UI/Companion/OrvelCompanionPresentation.h"
#include "UI/Companion/OrvelCompanionWindowController.h"

#include <QGuiApplication>
#include <QProcess>
#include <QScreen>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

QString xdotool(const QString& arguments) {
    QProcess process;
    process.start(u"xdotool"_s, arguments.split(u' '));
    process.waitForFinished();
    return QString::fromUtf8(process.readAllStandardOutput()).trimmed();
}

bool isDoubleClickOver() { return SecondClick::remaining() == std::chrono::milliseconds::zero(); }

const QString once = u"click 1"_s, twice = u"click --repeat 2 --delay 100 1"_s;

void press(QPoint place, const QString& clicks = once) {
    waitUntil(isDoubleClickOver);
    xdotool(u"mousemove %1 %2 %3"_s.arg(place.x()).arg(place.y()).arg(clicks));
}

/// Another program has the keyboard, and the pointer is somewhere else.
class CompanionTest : public testing::Test {
  protected:
    CompanionTest() {
        other.start(u"xterm"_s, u"-geometry 200x60+0+0 -e cat"_s.split(u' '));
        xdotool(u"search --sync --onlyvisible --class xterm windowactivate --sync"_s);
        keyboardOwner = xdotool(u"getwindowfocus"_s);
        xdotool(u"mousemove 900 100"_s);
    }
    ~CompanionTest() override {
        EXPECT_EQ(xdotool(u"getwindowfocus"_s), keyboardOwner);
        other.kill(), other.waitForFinished();
    }

    static std::vector<QWindow*> windows() {
        std::vector<QWindow*> shown;
        for (QWindow* window : QGuiApplication::topLevelWindows()) {
            if (window->isVisible() && window->isExposed()) shown.push_back(window);
        }
        return shown;
    }
    /// The card with the stop button, which is the smaller one.
    static QWindow* card() {
        for (QWindow* window : windows()) {
            if (window->height() < 60) return window;
        }
        return nullptr;
    }

    static OrvelCompanionContent recording() {
        OrvelCompanionContent content;
        content.phase = OrvelCompanionPhase::recording;
        content.edgeStatusText = u"01:05"_s;
        content.isEdgeActionEnabled = true;
        return content;
    }
    static OrvelCompanionContent completed() {
        OrvelCompanionContent content;
        content.phase = OrvelCompanionPhase::completed;
        content.title = u"The work bundle is ready"_s;
        content.message = u"Click the folder in my hands to review it."_s;
        content.isFolderEnabled = content.isBadgeEnabled = true;
        content.bubbleID = QUuid::createUuid();
        return content;
    }

    QProcess other;
    QString keyboardOwner;
    TemporaryFolder folder;
    Settings settings{folder.path(u"settings.json"_s)};
    SystemClock clock;
    QQmlEngine engine;
    FigurePlacement placement{settings, OrvelCompanionPanel::desktopScreens()};
    OrvelCompanionWindowController companion{engine, clock, placement, AppPersona::orvel, {}};
};

TEST_F(CompanionTest, FinishesARecordingFromTheScreensEdge) {
    int finishes = 0;
    QObject::connect(&companion, &OrvelCompanionWindowController::finishPressed, [&] { ++finishes; });
    const QRect screen = QGuiApplication::primaryScreen()->geometry();
    const QPoint badge(screen.right() - 40, screen.center().y());

    companion.present(recording(), true);
    waitUntil([] { return windows().size() == 1; });
    press(badge, twice);
    waitUntil([] { return card(); });
    waitUntil(isDoubleClickOver);
    EXPECT_TRUE(card());
    press(badge);
    waitUntil([] { return !card(); });
    press(badge);
    waitUntil([] { return card(); });
    xdotool(u"key Escape"_s);
    waitUntil([] { return !card(); });
    press(badge);
    waitUntil([] { return card(); });
    xdotool(u"mousemove 900 100"_s);
    waitUntil([] { return !card(); });
    EXPECT_EQ(finishes, 0);

    press(badge);
    waitUntil([] { return card(); });
    for (const QWindow* window : windows()) EXPECT_EQ(window->title(), u"Pemble") << "screen readers tell it";
    press(card()->geometry().center());
    waitUntil([&] { return finishes == 1; });
    EXPECT_FALSE(companion.showsEdgeControls());

    OrvelCompanionContent organizing = recording();
    organizing.phase = OrvelCompanionPhase::organizing;
    organizing.isEdgeActionEnabled = false;
    companion.present(organizing, true);
    press(badge);
    runPendingEvents();
    EXPECT_FALSE(companion.showsEdgeControls()) << "there is nothing left to finish";
}

TEST_F(CompanionTest, TellsWhatAClickOnTheRecordingBadgeDoes) {
    const QRect screen = QGuiApplication::primaryScreen()->geometry();
    companion.present(recording(), true);
    waitUntil([] { return windows().size() == 1; });
    xdotool(u"mousemove %1 %2"_s.arg(screen.right() - 40).arg(screen.center().y()));
    waitUntil([] { return windows().size() == 2; });
    companion.hide();
    waitUntil([] { return windows().empty(); });
}

TEST_F(CompanionTest, TheRecordingBadgesWordsFitOnIt) {
    using Presentation = OrvelCompanionPresentation;
    for (const auto& state : {Presentation{.hasResolvedInitialPresentation = true, .isAwaitingTaskName = true},
                              Presentation{.hasResolvedInitialPresentation = true, .isPackaging = true},
                              Presentation{.hasResolvedInitialPresentation = true, .isRecording = true}}) {
        companion.present(state.content(), true);
        waitUntil([] { return windows().size() == 1; });
        runPendingEvents();
        for (const auto* text : windows().front()->findChildren<QQuickItem*>()) {
            EXPECT_FALSE(text->isVisible() && text->property("truncated").toBool())
                << text->property("text").toString().toStdString();
        }
    }
}

TEST_F(CompanionTest, StandsWhereItWasPutAndSnapsToTheNearerEdge) {
    companion.present(completed(), false);
    waitUntil([] { return windows().size() == 1; });
    const QPoint start = windows().front()->geometry().topLeft();
    const QPoint body = windows().front()->geometry().center() + QPoint(0, 120);
    const auto drag = [](QPoint from, QPoint to) {
        xdotool(u"mousemove %1 %2 mousedown 1"_s.arg(from.x()).arg(from.y()));
        runPendingEvents();
        for (int step = 1; step <= 4; ++step) {
            const QPoint place = from + (to - from) * step / 4;
            xdotool(u"mousemove %1 %2"_s.arg(place.x()).arg(place.y()));
            runPendingEvents();
        }
        xdotool(u"mouseup 1"_s);
    };
    drag(body, body + QPoint(600, -50));
    waitUntil([&] { return settings.value<QByteArray>(u"OrvelCompanion.halfBodyOrigin.v2"_s).has_value(); });
    EXPECT_EQ(windows().front()->geometry().topLeft(), start + QPoint(600, -50));

    companion.hide();
    companion.present(completed(), false);
    waitUntil([] { return windows().size() == 1; });
    EXPECT_EQ(windows().front()->geometry().topLeft(), start + QPoint(600, -50));

    companion.hide();
    companion.present(recording(), true);
    waitUntil([] { return windows().size() == 1; });
    const QRect screen = QGuiApplication::primaryScreen()->geometry();
    drag({screen.right() - 40, screen.center().y()}, {300, 300});
    waitUntil([&] { return placement.side() == FigurePlacement::Side::left; });
    EXPECT_FALSE(companion.showsEdgeControls()) << "a drag is no click";
}

TEST_F(CompanionTest, CanBeFoundAtTheEdgeWithoutClips) {
    OrvelCompanionContent waiting;
    waiting.phase = OrvelCompanionPhase::ready;
    settings.set(u"OrvelCompanion.idleBadgePlacement.v1"_s,
                 QByteArray(R"({"screenID":"","side":"left","relativeHeight":0.5})"));
    companion.present(waiting, false);
    waitUntil([] { return windows().size() == 1; });
    press({8, QGuiApplication::primaryScreen()->geometry().center().y()});
    waitUntil([this] { return placement.showsFigure(); });
}

TEST_F(CompanionTest, SaysSomethingAsLongAsItTakesToReadIt) {
    std::vector<QUuid> dismissed;
    QObject::connect(&companion, &OrvelCompanionWindowController::bubbleDismissed,
                     [&](const QUuid& id) { dismissed.push_back(id); });
    const OrvelCompanionContent success = completed();
    companion.present(success, false);
    waitUntil([] { return windows().size() == 1; });
    const auto objects = windows().front()->findChildren<QObject*>();
    QObject* const time =
        *std::ranges::find_if(objects, [](auto* one) { return one->property("remaining").isValid(); });
    const auto isRunning = [&] { return time->property("running").toBool(); };
    waitUntil(isRunning);
    EXPECT_LE(time->property("remaining").toInt(), 5000);

    const QRect panel = windows().front()->geometry();
    xdotool(u"mousemove %1 %2"_s.arg(panel.center().x()).arg(panel.top() + 100));
    waitUntil([&] { return !isRunning(); });
    xdotool(u"mousemove 900 100"_s);
    waitUntil(isRunning);
    time->setProperty("remaining", 50);
    waitUntil([&] { return !dismissed.empty(); });
    EXPECT_EQ(dismissed.front(), success.bubbleID);

    OrvelCompanionContent failure = completed();
    failure.phase = OrvelCompanionPhase::failed;
    companion.present(failure, false);
    EXPECT_EQ(time->property("remaining").toInt(), 10'000) << "that is harder to read";
}

TEST_F(CompanionTest, TakesClicksOnWhatIsDrawnOnly) {
    std::vector<std::string> pressed;
    using Companion = OrvelCompanionWindowController;
    QObject::connect(&companion, &Companion::notebookPressed, [&] { pressed.emplace_back("notebook"); });
    QObject::connect(&companion, &Companion::badgePressed, [&] { pressed.emplace_back("badge"); });
    QObject::connect(&companion, &Companion::bubbleDismissed, [&] { pressed.emplace_back("dismissed"); });

    OrvelCompanionContent content = completed();
    companion.present(content, false);
    waitUntil([] { return windows().size() == 1; });
    const QRect panel = windows().front()->geometry();
    const QPoint bubble(panel.center().x(), panel.top() + 100);

    press(bubble);
    waitUntil([&] { return pressed.size() == 2; });
    EXPECT_THAT(pressed, testing::ElementsAre("dismissed", "notebook"));

    const auto isOnPanel = [] {
        const QString id = QString::number(windows().front()->winId());
        return xdotool(u"getmouselocation --shell"_s).endsWith(u"WINDOW="_s + id);
    };
    EXPECT_TRUE(isOnPanel());
    content.isBubbleDismissed = true;
    companion.present(content, false);
    waitUntil([&] { return !isOnPanel(); });
}

TEST(FigureGrip, LetsGoWhenTheReleaseWasLost) {
    QQuickWindow window;
    FigureGrip grip(window.contentItem());
    grip.setSize({100, 100});
    const QPointF place(50, 50);
    QMouseEvent press(QEvent::MouseButtonPress, place, place, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(&window, &press);
    ASSERT_TRUE(grip.isHeld());
    waitUntil([&] { return !grip.isHeld(); });
}

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    const QGuiApplication application(argc, argv);
    Style::use();
    UserHands::shared();
    return endBackgroundWork(RUN_ALL_TESTS());
}
