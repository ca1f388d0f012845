#include "Capture/Permissions/CapturePermissionService.h"
#include "Support/RunAsync.h"

#include <QProcess>

#include <gtest/gtest.h>

TEST(CapturePermissionService, AsksTheDesktopToDescribeItsWindows) {
    SystemClock clock;
    CapturePermissionService service(clock);
    const QString english = QStringLiteral("en-US");
    const PermissionSnapshot all{
        .screenRecording = true, .microphone = true, .accessibility = true, .speechModel = true};
    EXPECT_EQ(runAsync(service.snapshot(english)), all);
    EXPECT_EQ(runAsync(service.requestScreenRecording(english)), all) << "the screen can really be read";

    QProcess::execute(QStringLiteral("gdbus"), QStringLiteral("call --session --dest org.a11y.Bus --object-path "
                                                              "/org/a11y/bus --method "
                                                              "org.freedesktop.DBus.Properties.Set org.a11y.Status "
                                                              "IsEnabled <false>")
                                                   .split(u' '));
    EXPECT_FALSE(runAsync(service.snapshot(english)).accessibility);
    EXPECT_EQ(runAsync(service.requestAccessibility(english)), all);
}
