#include "Platform/GlobalShortcutRegistrar.h"
#include "Support/EventLoop.h"

#include <QProcess>

#include <gmock/gmock.h>

namespace {

void run(const QString& command) {
    QProcess process;
    process.startCommand(command);
    ASSERT_TRUE(process.waitForFinished()) << command.toStdString();
    ASSERT_EQ(process.exitCode(), 0) << command.toStdString();
}

const AppShortcut controlAltK{.keyCode = 40, .modifierRawValue = AppShortcut::control | AppShortcut::option};

}  // namespace

TEST(GlobalShortcut, IsHeardOnceForEachPress) {
    SystemGlobalShortcutRegistrar registrar;
    int presses = 0;
    const auto registration = registrar.registerShortcut(controlAltK, [&] { ++presses; });
    const auto expectPresses = [&](int count) {
        waitUntil([&] { return presses >= count; });
        runPendingEvents();
        EXPECT_EQ(presses, count);
    };
    run(QStringLiteral("xset r rate 100 200"));
    run(QStringLiteral("xdotool keydown ctrl keydown alt keydown k sleep 1 keyup k keyup alt keyup ctrl"));
    expectPresses(1);
    run(QStringLiteral("xdotool key ctrl+alt+k"));
    expectPresses(2);
    for (const char* lock : {"Caps_Lock", "Num_Lock"}) run(QStringLiteral("xdotool key %1").arg(QLatin1String(lock)));
    run(QStringLiteral("xdotool key ctrl+alt+k"));
    expectPresses(3);
}

TEST(GlobalShortcut, BelongsToOneProgram) {
    SystemGlobalShortcutRegistrar registrar;
    auto registration = registrar.registerShortcut(controlAltK, [] {});
    EXPECT_THROW((void)registrar.registerShortcut(controlAltK, [] {}), GlobalShortcutError);
    registration.reset();
    EXPECT_NO_THROW((void)registrar.registerShortcut(controlAltK, [] {}));
}
