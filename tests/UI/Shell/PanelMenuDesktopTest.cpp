#include "Core/Async/Background.h"
#include "Platform/SelfCaptureExclusion.h"
#include "Platform/SessionLock.h"
#include "Support/EventLoop.h"
#include "UI/Shell/PanelMenu.h"

#include <QGuiApplication>
#include <QRasterWindow>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace {

bool isOpen() { return SelfCaptureExclusion::isPanelUse(SystemClock().monotonic()); }

/// What a panel shows: a window that the window manager leaves alone.
struct PopUp : QRasterWindow {
    explicit PopUp(int height) {
        setFlags(Qt::BypassWindowManagerHint);
        setGeometry(100, 100, 200, height);
        show();
    }
};

}  // namespace

TEST(PanelMenu, IsOpenUntilItsWindowHasGoneOrThePanelTellsThat) {
    PanelMenu menu;
    EXPECT_FALSE(isOpen());
    menu.noteClick();
    EXPECT_TRUE(SelfCaptureExclusion::isPanelUse(SystemClock().monotonic() - 50ms));
    EXPECT_FALSE(isOpen());

    const PopUp hint(30);
    menu.open();
    {
        const PopUp shown(200);
        waitUntil([&] { return menu.isSeen(); });
        EXPECT_TRUE(isOpen());
    }
    waitUntil([] { return !isOpen(); });

    menu.open();
    EXPECT_TRUE(isOpen());
    menu.close();
    EXPECT_FALSE(isOpen());
}

TEST(PanelMenu, IsNotOpenWhenThePanelComesBackWithTheUnlockedDesktop) {
    PanelMenu menu;
    SessionLock::note(true, SystemClock().monotonic());
    menu.open();
    SessionLock::note(false, SystemClock().monotonic());
    EXPECT_FALSE(isOpen());
}

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    const QGuiApplication application(argc, argv);
    return endBackgroundWork(RUN_ALL_TESTS());
}
