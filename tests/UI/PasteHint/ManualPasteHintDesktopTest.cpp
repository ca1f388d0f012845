#include "Platform/Linux/X11/X11Connection.h"
#include "Platform/Linux/X11/X11Windows.h"
#include "Support/FormWindow.h"
#include "Support/ScreenReaderUser.h"
#include "UI/PasteHint/ManualPasteHintWindowController.h"
#include "UI/PasteHint/PasteHintPlace.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <QScreen>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

TEST(ManualPasteHint, StandsBesideTheAgentsFieldUntilTheUserTurnsElsewhere) {
    const RunningApplications applications;
    std::optional<Terminal> other(std::in_place, applications, u"other"_s);
    const FormWindow agent(applications);
    const auto card = [] {
        for (const QWindow* window : QGuiApplication::topLevelWindows()) {
            if (window->isVisible()) return window;
        }
        return static_cast<const QWindow*>(nullptr);
    };

    QQmlEngine engine;
    ManualPasteHintWindowController hint(engine);
    other->bringToFront();
    EXPECT_FALSE(hint.show(u"Agent"_s, agent.program.window()));
    EXPECT_FALSE(card());

    agent.program.bringToFront();
    QRect field(0, 0, 400, 40);
    field.moveCenter(agent.placeOf(FormWindow::password));
    waitUntil([&] {  // a program that has just started needs a while until it tells where its fields are
        EXPECT_TRUE(hint.show(u"Agent"_s, agent.program.window()));
        waitUntil([&] { return card() && card()->isExposed(); });
        const QRect place = card()->geometry();
        return !place.intersects(field) && place.intersects(field.adjusted(0, -30, 0, 30));
    });
    EXPECT_EQ(card()->size(), QSize(470, 244));
    EXPECT_EQ(X11Windows::withKeyboardFocus(X11Connection()), agent.program.window().id);

    other->bringToFront();
    waitUntil([&] { return !card(); });

    agent.program.bringToFront();
    other.reset();
    const ScreenReaderUser user;
    user.hears();
    EXPECT_TRUE(hint.show(u"Agent"_s, agent.program.window()));
    waitUntil([&] { return card(); });
    EXPECT_THAT(user.hearsSoon(),
                testing::ElementsAre(u"Start-work note copied. In the input of Agent, press ⌘V. Review the "
                                     "content, then send it yourself."_s));
    run(u"xdotool"_s, {u"windowminimize"_s, QString::number(agent.program.window().id)});
    waitUntil([&] { return !card(); });
}

TEST(ManualPasteHint, ShowsTheFileToWhoUsesAnAgentInABrowser) {
    const RunningApplications applications;
    const FormWindow browser(applications);
    browser.program.bringToFront();
    QQmlEngine engine;
    ManualPasteHintWindowController hint(engine);
    int shown = 0;
    ASSERT_TRUE(hint.show(u"Browser"_s, browser.program.window(), [&] { ++shown; }));
    const auto card = [] {
        const auto windows = QGuiApplication::topLevelWindows();
        const auto found = std::ranges::find_if(windows, &QWindow::isVisible);
        return found == windows.end() ? nullptr : qobject_cast<QQuickWindow*>(*found);
    };
    waitUntil([&] { return card() && card()->isExposed(); });
    QMetaObject::invokeMethod(card(), "fileWanted");
    waitUntil([&] { return shown == 1; });
}

TEST(ManualPasteHint, LeavesTheAddressBarFree) {
    const QRect room(0, 30, 1920, 1050);
    for (const QRect& window : {QRect(0, 30, 1000, 1050), QRect(900, 100, 1000, 900)}) {
        EXPECT_FALSE(pasteHintBesideBrowser(window, room).intersects(window));
    }
    for (const QRect& screen : {room, QRect(0, 0, 1024, 600)}) {
        const QRect card = pasteHintBesideBrowser(screen, screen);
        EXPECT_TRUE(screen.contains(card));
        EXPECT_GT(card.top(), screen.top() + 250);
    }
}

TEST(ManualPasteHint, StandsBesideTheFieldAndNeverOnIt) {
    const QRect room(0, 30, 1920, 1050);
    const QRect window(500, 100, 900, 800);
    for (const QRect& field : {QRect(600, 800, 700, 60), QRect(600, 100, 700, 60), QRect(1000, 40, 900, 1030),
                               QRect(10, 40, 900, 1030), QRect(1800, 800, 100, 60), QRect(0, 30, 60, 60)}) {
        const QRect card = pasteHintPlace(field, window, room);
        EXPECT_EQ(card.size(), QSize(470, 244));
        EXPECT_TRUE(room.contains(card));
        EXPECT_FALSE(card.intersects(field));
        EXPECT_TRUE(card.intersects(field.adjusted(-17, -17, 17, 17)));
    }
    EXPECT_LT(pasteHintPlace(QRect(600, 800, 700, 60), window, room).bottom(), 800) << "above, if there is room";
    EXPECT_TRUE(QRect(500, 100, 900, 300).contains(pasteHintPlace({}, window, room)));
    EXPECT_EQ(pasteHintPlace({}, window, QRect(0, 0, 400, 200)).size(), QSize(360, 160));
}

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    ScreenReaderUser::arrives();
    const QGuiApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
