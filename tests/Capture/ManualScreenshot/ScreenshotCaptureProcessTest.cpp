#include "Capture/ManualScreenshot/ScreenshotCaptureProcess.h"
#include "Platform/InstalledApplications.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

Async<int> shell(const QString& script) {
    return ScreenshotCaptureProcess::run(QStringLiteral("/bin/sh"), {QStringLiteral("-c"), script});
}

/// Leaves its number in the folder and stays.
Async<int> stayingProgram(const TemporaryFolder& folder) {
    return shell(QStringLiteral("echo $$ >'%1/new'; mv '%1/new' '%1/pid'; exec sleep 1000").arg(folder.path()));
}

int startedIn(const TemporaryFolder& folder) {
    waitUntil([&] { return QFile::exists(folder.path(u"pid")); });
    return folder.read(u"pid").trimmed().toInt();
}

}  // namespace

TEST(ScreenshotCaptureProcess, GivesTheStatus) {
    EXPECT_EQ(runAsync(shell(QStringLiteral("exit 3"))), 3);
    EXPECT_THROW(runAsync(ScreenshotCaptureProcess::run(QStringLiteral("/missing"), {})), LaunchError);
}

TEST(ScreenshotCaptureProcess, PassesOnWhatIsPrinted) {
    QStringList heard;
    const auto listen = [&](const QString& line) { heard.append(line); };
    runAsync(ScreenshotCaptureProcess::run(QStringLiteral("/bin/sh"),
                                           {QStringLiteral("-c"), QStringLiteral("echo Bücher; echo 2")}, listen));
    EXPECT_EQ(heard, QStringList({QStringLiteral("Bücher"), QStringLiteral("2")}));
}

TEST(ScreenshotCaptureProcess, EndsWithItsCaller) {
    const TemporaryFolder folder;
    AsyncScope scope;
    scope.start([&]() -> Async<> { co_await stayingProgram(folder); });
    const int pid = startedIn(folder);
    ASSERT_EQ(kill(pid, 0), 0);
    scope.endAll();
    waitUntil([&] { return kill(pid, 0) != 0; });
}

TEST(ScreenshotCaptureProcess, EndsWhenTheApplicationIsKilled) {
    const TemporaryFolder folder;
    const pid_t application = fork();
    if (application == 0) _exit(runAsync(stayingProgram(folder)));
    const int pid = startedIn(folder);
    kill(application, SIGKILL);
    waitpid(application, nullptr, 0);
    const auto commandLine = [pid] {
        QFile file(QStringLiteral("/proc/%1/cmdline").arg(pid));
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    };
    waitUntil([&] { return commandLine().isEmpty(); });
}
