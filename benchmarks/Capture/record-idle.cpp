// record-idle SECONDS: records this desktop and its microphone with all that a recording gathers, and prints the
// microseconds of processor time that the program has taken.
#include "Capture/CaptureSessionService.h"
#include "Capture/Session/SystemEquipment.h"
#include "Core/Async/Background.h"

#include <QDir>
#include <QGuiApplication>
#include <QScopeGuard>

#include <cstdio>
#include <sys/resource.h>

namespace {

Async<> record(Clock& clock, std::chrono::seconds length) {
    const auto end = qScopeGuard([] { QCoreApplication::quit(); });
    CapturePermissionService permissions(clock);
    CaptureSessionService service(clock, QDir::currentPath(), permissions, [&](const SessionHandlers& handlers) {
        return makeSystemEquipment(clock, handlers);
    });
    co_await service.start(QStringLiteral("en_US"));
    co_await clock.sleep(length);
    co_await service.stop(CaptureStopReason::user);
}

rusage used() {
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    return used;
}

qint64 processorTime() {
    const auto microseconds = [](const timeval& time) { return time.tv_sec * 1'000'000 + time.tv_usec; };
    const rusage now = used();
    return microseconds(now.ru_utime) + microseconds(now.ru_stime);
}

}  // namespace

int main(int argc, char** argv) {
    const QGuiApplication application(argc, argv);
    const std::chrono::seconds length(std::atoi(argv[1]));
    SystemClock clock;
    const qint64 before = processorTime();
    AsyncScope work;
    work.start(record(clock, length));
    QGuiApplication::exec();

    const qint64 after = processorTime();
    std::fprintf(stderr, "Once the program runs, a recording takes %.1f %% of one core and %ld MB.\n",
                 static_cast<double>(after - before) / static_cast<double>(length.count()) / 1e4,
                 used().ru_maxrss / 1024);
    std::printf("%lld\n", static_cast<long long>(after));
    return endBackgroundWork(0);
}
