#include "Capture/Screenshot/ScreenshotCaptureProcess.h"
#include "Platform/InstalledApplications.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <signal.h>

namespace {

Async<int> shell(const QString& script) {
    return ScreenshotCaptureProcess::run(QStringLiteral("/bin/sh"), {QStringLiteral("-c"), script});
}

}  // namespace

TEST(ScreenshotCaptureProcess, GivesTheStatus) {
    EXPECT_EQ(runAsync(shell(QStringLiteral("exit 3"))), 3);
    EXPECT_THROW(runAsync(ScreenshotCaptureProcess::run(QStringLiteral("/missing"), {})), LaunchError);
}

TEST(ScreenshotCaptureProcess, EndsWithItsCaller) {
    const TemporaryFolder folder;
    AsyncScope scope;
    scope.start([&]() -> Async<> {
        co_await shell(QStringLiteral("echo $$ >'%1/new'; mv '%1/new' '%1/pid'; exec sleep 1000").arg(folder.path()));
    });
    waitUntil([&] { return QFile::exists(folder.path(u"pid")); });
    const int pid = folder.read(u"pid").trimmed().toInt();
    ASSERT_EQ(kill(pid, 0), 0);
    scope.endAll();
    waitUntil([&] { return kill(pid, 0) != 0; });
}
