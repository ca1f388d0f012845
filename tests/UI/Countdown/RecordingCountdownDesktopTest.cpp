#include "Core/Async/Background.h"
#include "Style/Style.h"
#include "Support/RunAsync.h"
#include "UI/Countdown/RecordingCountdown.h"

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

/// The user works in a window of another program.
class RecordingCountdownTest : public testing::Test {
  protected:
    RecordingCountdownTest() {
        other.start(QStringLiteral("xterm"), {QStringLiteral("-e"), QStringLiteral("cat")});
        outputOf(QStringLiteral("xdotool search --sync --onlyvisible --class xterm windowactivate --sync"));
        before = screen();
    }
    ~RecordingCountdownTest() override { other.kill(), other.waitForFinished(); }

    void waitUntilShown() const {
        waitUntil([this] { return screen().pixelColor(0, 0).lightness() < 20 && screen() != before; });
    }

    QProcess other;
    QImage before;
    SystemClock clock;
    RecordingCountdown countdown{clock};
};

TEST_F(RecordingCountdownTest, LeavesNothingOnTheScreenWhenItIsOver) {
    const QString focused = outputOf(QStringLiteral("xdotool getwindowfocus"));
    AsyncScope scope;
    Async<bool> isComplete = scope.run(countdown.run(5));
    waitUntilShown();
    EXPECT_EQ(outputOf(QStringLiteral("xdotool getwindowfocus")), focused);
    EXPECT_TRUE(runAsync(std::move(isComplete)));
    EXPECT_EQ(screen(), before);
}

TEST_F(RecordingCountdownTest, EscapeInAnyProgramStopsIt) {
    AsyncScope scope;
    Async<bool> isComplete = scope.run(countdown.run(60));
    waitUntilShown();
    outputOf(QStringLiteral("xdotool key a"));
    outputOf(QStringLiteral("xdotool key Escape"));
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
    testing::InitGoogleMock(&argc, argv);
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    const QGuiApplication application(argc, argv);
    Style::use();
    return endBackgroundWork(RUN_ALL_TESTS());
}
