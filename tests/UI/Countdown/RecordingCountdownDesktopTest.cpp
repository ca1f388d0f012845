#include "Core/Async/Background.h"
#include "Platform/ScreenUpdate.h"
#include "Style/Style.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"
#include "UI/Countdown/RecordingCountdown.h"

#include <QDBusConnection>
#include <QGuiApplication>
#include <QImage>
#include <QPixmap>
#include <QProcess>
#include <QQuickWindow>
#include <QScreen>

#include <gmock/gmock.h>

namespace {

QString outputOf(const QString& command) {
    QProcess process;
    process.startCommand(command);
    process.waitForFinished();
    return QString::fromUtf8(process.readAllStandardOutput()).trimmed();
}

QImage screen() { return QGuiApplication::primaryScreen()->grabWindow(0).toImage(); }

/// What the system knows of the user's session.
class Session final : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.login1.Session")
    Q_PROPERTY(bool Active MEMBER isActive)

  public:
    Session() {
        QDBusConnection bus = QDBusConnection::sessionBus();
        bus.registerObject(QStringLiteral("/org/freedesktop/login1/session/auto"), this,
                           QDBusConnection::ExportAllProperties);
        bus.registerService(QStringLiteral("org.freedesktop.login1"));
    }
    ~Session() override { QDBusConnection::sessionBus().unregisterService(QStringLiteral("org.freedesktop.login1")); }

    bool isActive = true;
};

/// The user works in a window of another program.
class RecordingCountdownTest : public testing::Test {
  protected:
    RecordingCountdownTest() {
        const QString writesKeys =
            QStringLiteral("stty raw -echo; cat > '%1'").arg(home.path() + QStringLiteral("/keys"));
        other.start(QStringLiteral("xterm"),
                    {QStringLiteral("-e"), QStringLiteral("sh"), QStringLiteral("-c"), writesKeys});
        outputOf(QStringLiteral("xdotool search --sync --onlyvisible --class xterm windowactivate --sync"));
        before = screen();
    }
    ~RecordingCountdownTest() override { other.kill(), other.waitForFinished(); }

    void waitUntilShown() const {
        waitUntil([this] { return screen().pixelColor(0, 0).lightness() < 20 && screen() != before; });
    }

    const TemporaryFolder home;
    QProcess other;
    QImage before;
    SystemClock clock;
    QQmlEngine engine;
    RecordingCountdown countdown{engine, clock};
};

TEST_F(RecordingCountdownTest, LeavesNothingOnTheScreenWhenItIsOver) {
    const QString focused = outputOf(QStringLiteral("xdotool getwindowfocus"));
    AsyncScope scope;
    Async<bool> isComplete = scope.run(countdown.run());
    waitUntilShown();
    EXPECT_EQ(outputOf(QStringLiteral("xdotool getwindowfocus")), focused);
    EXPECT_TRUE(runAsync(std::move(isComplete)));
    runAsync(ScreenUpdate::finished(clock));
    EXPECT_EQ(screen(), before);
}

TEST_F(RecordingCountdownTest, EscapeStopsItAndNothingElse) {
    AsyncScope scope;
    Async<bool> isComplete = scope.run(countdown.run(60));
    waitUntilShown();
    outputOf(QStringLiteral("xset r rate 100 50"));
    outputOf(QStringLiteral("xdotool key a keydown Escape sleep 0.5"));
    EXPECT_FALSE(runAsync(std::move(isComplete)));
    outputOf(QStringLiteral("xdotool keyup Escape key b"));
    waitUntil([this] { return home.read("keys") == "ab"; });
    // Then the key does again what it does there.
    waitUntil([this] {
        outputOf(QStringLiteral("xdotool key Escape"));
        return home.read("keys").endsWith('\x1b');
    });
}

TEST_F(RecordingCountdownTest, EndsWhenAnotherUserTakesTheScreen) {
    Session session;
    AsyncScope scope;
    Async<bool> isComplete = scope.run(countdown.run(3));
    waitUntilShown();
    session.isActive = false;
    EXPECT_FALSE(runAsync(std::move(isComplete)));
}

TEST_F(RecordingCountdownTest, DisappearsWhenNobodyWaitsForIt) {
    AsyncScope scope;
    scope.start([this]() -> Async<> { co_await countdown.run(60); });
    waitUntilShown();
    scope.endAll();
    waitUntil([this] { return screen() == before; });
}

}  // namespace

int main(int argc, char** argv) {
    qputenv("DBUS_SYSTEM_BUS_ADDRESS", qgetenv("DBUS_SESSION_BUS_ADDRESS"));
    testing::InitGoogleMock(&argc, argv);
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    const QGuiApplication application(argc, argv);
    Style::use();
    return endBackgroundWork(RUN_ALL_TESTS());
}

#include "RecordingCountdownDesktopTest.moc"
