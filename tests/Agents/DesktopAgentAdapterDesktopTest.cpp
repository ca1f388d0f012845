#include "Agents/AgentDispatchClipboardError.h"
#include "Agents/DesktopAgentAdapter.h"
#include "Support/AgentPrograms.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(DesktopAgentAdapter, DoesNotWaitForeverForAWindow) {
    const AgentPrograms agents;
    FakeClock clock;
    const DesktopAgentAdapter adapter(clock, {}, InstalledApplications::find(u"claude-desktop"_s).value());
    AsyncScope scope;
    Async<> opening = scope.run(adapter.activate());
    clock.advance(1min);
    EXPECT_THROW(runAsync(std::move(opening)), LaunchError);
}

TEST(DesktopAgentAdapter, FindsARunningAgentWhoseEntryLiesAnywhere) {
    const TemporaryFolder folder;
    QFile::copy(u"/usr/bin/xterm"_s, folder.path("agent"));
    const RunningApplications applications;
    const Terminal running(applications, u"running"_s, {u"-class"_s, u"MyAgent"_s}, folder.path("agent"));
    const Terminal other(applications, u"other"_s);
    // It starts nothing that opens a window.
    for (const QByteArray& lines :
         {"Exec=\"" + folder.path("agent").toUtf8() + "\" -version", QByteArray("Exec=true\nStartupWMClass=myagent")}) {
        SCOPED_TRACE(lines.constData());
        other.bringToFront();
        const QString entry =
            folder.write(u"com.example.Mine.desktop", "[Desktop Entry]\nType=Application\nName=Mine\n" + lines + '\n');
        SystemClock clock;
        const DesktopAgentAdapter adapter(clock, {}, InstalledApplications::inFile(entry).value());
        const DesktopWindow opened = runAsync(adapter.openForManualPaste([]() -> Async<> { co_return; }));
        EXPECT_EQ(opened.id, running.window().id);
        EXPECT_EQ(runAsync(adapter.verifyTarget(opened)).window.value_or(DesktopWindow()).id, opened.id);
    }
}

TEST(DesktopAgentAdapter, LeavesTheAgentBehindWhenThereIsNothingToPasteAnyMore) {
    const TemporaryFolder folder;
    const RunningApplications applications;
    const Terminal running(applications, u"running"_s, {u"-class"_s, u"MyAgent"_s});
    const Terminal other(applications, u"other"_s);
    other.bringToFront();
    const QString entry = folder.write(
        u"mine.desktop", "[Desktop Entry]\nType=Application\nName=Mine\nExec=true\nStartupWMClass=myagent\n");
    SystemClock clock;
    const DesktopAgentAdapter adapter(clock, {}, InstalledApplications::inFile(entry).value());
    int looks = 0;
    const auto validate = [&]() -> Async<> {
        if (++looks == 2) throw AgentDispatchClipboardError::clipboardChanged();
        co_return;
    };
    EXPECT_THROW(runAsync(adapter.openForManualPaste(validate)), AgentDispatchClipboardError);
    EXPECT_TRUE(other.isFrontmost());
}

TEST(DesktopAgentAdapter, TakesTheWindowOfAProgramThatOpensNoOther) {
    const TemporaryFolder folder;
    const RunningApplications applications;
    const Terminal running(applications, u"running"_s);  // which has another entry
    const QString entry =
        folder.write(u"mine.desktop", "[Desktop Entry]\nType=Application\nName=Mine\nExec=/usr/bin/xterm -version\n");
    FakeClock clock;
    const DesktopAgentAdapter adapter(clock, {}, InstalledApplications::inFile(entry).value());
    AsyncScope scope;
    auto opening = scope.run(adapter.openForManualPaste([]() -> Async<> { co_return; }));
    clock.advance(10s);
    EXPECT_EQ(runAsync(std::move(opening)).id, running.window().id);
}

TEST(DesktopAgentAdapter, KnowsAnAgentWhoseEntryLiesAnywhere) {
    const TemporaryFolder folder;
    SystemClock clock;
    // One of a program that has another entry, and one of a program that has none
    for (const char* command : {"/usr/bin/xterm -e cat", "/usr/lib/qt6/bin/qml \"%1\""}) {
        SCOPED_TRACE(command);
        const QString window = folder.write(u"window.qml", "import QtQuick; Window { visible: true }");
        const QString entry =
            folder.write(u"mine.desktop", "[Desktop Entry]\nType=Application\nName=Mine\nExec=" +
                                              QByteArray(command).replace("%1", window.toUtf8()) + '\n');
        const DesktopAgentAdapter adapter(clock, {}, InstalledApplications::inFile(entry).value());
        const DesktopWindow opened = runAsync(adapter.openForManualPaste([]() -> Async<> { co_return; }));
        EXPECT_TRUE(runAsync(adapter.verifyTarget(opened)).isVerified);
    }
}

TEST(DesktopAgentAdapter, WaitsForTheWindowAfterASplashScreen) {
    const TemporaryFolder folder;
    const QString program = folder.write(u"agent.qml", R"(
        import QtQuick
        Window {
            flags: Qt.SplashScreen
            visible: true
            Window { id: agent; title: "Agent" }
            Timer { interval: 500; running: true; onTriggered: agent.show() }
        })");
    const QString entry =
        folder.write(u"mine.desktop", "[Desktop Entry]\nType=Application\nName=Mine\nExec=/usr/lib/qt6/bin/qml \"" +
                                          program.toUtf8() + "\"\n");
    SystemClock clock;
    const DesktopAgentAdapter adapter(clock, {}, InstalledApplications::inFile(entry).value());
    const DesktopWindow opened = runAsync(adapter.openForManualPaste([]() -> Async<> { co_return; }));
    EXPECT_EQ(opened.title.asWritten(), u"Agent"_s);
}
