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

TEST(GlobalShortcut, LeavesProgramsWhatTheyUseThemselves) {
    constexpr quint64 control = AppShortcut::control, alt = AppShortcut::option, shift = AppShortcut::shift;
    constexpr quint16 c = 8, z = 6, y = 16, w = 13, k = 40, tab = 48, f4 = 118, f5 = 96, left = 123;
    const struct {
        const char* layout;
        quint64 modifiers;
        quint16 key;
        const char* combination = "";  ///< when all programs use it
    } cases[] = {
        {"us", control, c, "Ctrl+C"},
        {"us", control | shift, z, "Ctrl+Shift+Z"},
        {"us", control, left, "Ctrl+←"},
        {"us", alt, f4, "Alt+F4"},
        {"us", alt | shift, tab, "Alt+Shift+Tab"},
        {"us", control, f5},
        {"us", control, k},
        {"us", alt, c},
        {"us", control | alt, c},
        {"us", control | AppShortcut::command, c},
        {"us -variant dvorak", control, z},
        {"us -variant dvorak", control, k},
        {"fr", control, w, "Ctrl+Z"},
        {"de,fr", control, y, "Ctrl+Z"},
        {"ru", control, c, "Ctrl+C"},
    };
    SystemGlobalShortcutRegistrar registrar;
    for (const auto& [layout, modifiers, key, combination] : cases) {
        run(QStringLiteral("setxkbmap -layout %1").arg(QLatin1String(layout)));
        QString refusal;
        try {
            (void)registrar.registerShortcut({.keyCode = key, .modifierRawValue = modifiers}, [] {});
        } catch (const GlobalShortcutError& error) {
            refusal = error.message();
        }
        const bool isRefused = *combination != 0;
        EXPECT_EQ(!refusal.isEmpty(), isRefused) << layout << " " << key << ": " << refusal.toStdString();
        EXPECT_TRUE(refusal.contains(QString::fromUtf8(combination))) << refusal.toStdString();
    }
}
