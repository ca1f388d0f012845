#include "Support/FormWindow.h"
#include "UI/PasteHint/ManualPasteHintWindowController.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <QScreen>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

TEST(ManualPasteHint, StandsOverTheAgentUntilTheUserTurnsElsewhere) {
    const RunningApplications applications;
    const Terminal agent(applications, u"agent"_s);
    const FormWindow other(applications);
    const QStringList identifiers{u"com.example.agent"_s, u"Debian-XTerm"_s};
    const auto card = [] {
        for (const QWindow* window : QGuiApplication::topLevelWindows()) {
            if (window->isVisible()) return window;
        }
        return static_cast<const QWindow*>(nullptr);
    };

    ManualPasteHintWindowController hint;
    other.program.bringToFront();
    EXPECT_FALSE(hint.show(u"Agent"_s, identifiers));
    EXPECT_FALSE(card());

    agent.bringToFront();
    EXPECT_TRUE(hint.show(u"Agent"_s, identifiers));
    waitUntil([&] { return card() && card()->isExposed(); });
    EXPECT_EQ(card()->size(), QSize(470, 244));
    EXPECT_EQ(card()->geometry().center(), card()->screen()->availableGeometry().center());
    EXPECT_EQ(applications.withKeyboardFocus().value().processIdentifier, agent.pid());

    other.program.bringToFront();
    waitUntil([&] { return !card(); });
}

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    const QGuiApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
