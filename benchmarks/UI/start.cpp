// start COMMAND...: starts a program, waits until the middle of the screen shows something else, and ends the program.
// Prints the microseconds until then.
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QPixmap>
#include <QProcess>
#include <QScreen>
#include <QThread>

#include <cstdio>

int main(int argc, char** argv) {
    const QGuiApplication application(argc, argv);
    QScreen& screen = *QGuiApplication::primaryScreen();
    const auto middle = [&] {
        const QPoint centre = screen.geometry().center();
        return screen.grabWindow(0, centre.x(), centre.y(), 16, 16).toImage();
    };
    const QImage before = middle();

    QStringList command = QCoreApplication::arguments().sliced(1);
    QProcess program;
    program.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    QElapsedTimer timer;
    timer.start();
    program.start(command.takeFirst(), command);
    constexpr qint64 longestMs = 60'000;
    while (middle() == before) {
        if (timer.elapsed() > longestMs) return 1;
        QThread::msleep(1);
    }
    std::printf("%lld\n", static_cast<long long>(timer.nsecsElapsed() / 1000));

    program.terminate();
    program.waitForFinished();
    while (middle() != before) QThread::msleep(1);  // the next one needs an empty screen
    return 0;
}
