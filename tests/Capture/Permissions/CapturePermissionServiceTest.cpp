#include "Capture/Permissions/CapturePermissionService.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"

#include <gtest/gtest.h>

namespace {

const QString english = QStringLiteral("en-US");

/// A desktop that allows everything.
CapturePermissionProbes willingDesktop() {
    const auto yes = []() -> Async<bool> { co_return true; };
    return {
        .screenPreflight = [] { return true; },
        .screenAccessProbe = yes,
        .microphoneProbe = yes,
        .accessibilityProbe = yes,
        .accessibilityRequest = yes,
    };
}

Async<bool> no() { co_return false; }

}  // namespace

TEST(CapturePermissionService, TriesTheScreenOnceItWasAskedFor) {
    FakeClock clock;
    CapturePermissionProbes desktop = willingDesktop();
    desktop.screenPreflight = [] { return false; };
    CapturePermissionService service(clock, desktop);
    EXPECT_FALSE(runAsync(service.screenRecordingReady()));

    EXPECT_TRUE(runAsync(service.requestScreenRecording(english)).screenRecording);

    desktop.screenAccessProbe = []() -> Async<bool> {
        throw Error(QStringLiteral("no display"));
        co_return true;
    };
    EXPECT_FALSE(runAsync(CapturePermissionService(clock, desktop).requestScreenRecording(english)).screenRecording);
}

TEST(CapturePermissionService, DoesNotWaitForAScreenThatHangs) {
    FakeClock clock;
    CapturePermissionProbes desktop = willingDesktop();
    const Promise<bool> never;
    desktop.screenAccessProbe = [=] { return never.future(); };
    CapturePermissionService service(clock, desktop);
    std::optional<PermissionSnapshot> result;
    AsyncScope scope;
    scope.start([&]() -> Async<> { result = co_await service.requestScreenRecording(english); });
    clock.advance(std::chrono::milliseconds(4999));
    EXPECT_FALSE(result);
    clock.advance(std::chrono::milliseconds(1));
    ASSERT_TRUE(result);
    EXPECT_FALSE(result->screenRecording);
}

TEST(CapturePermissionService, ContentsItselfWithEitherSpeechModel) {
    FakeClock clock;
    CapturePermissionProbes desktop = willingDesktop();
    const QString chinese = QStringLiteral("zh-CN");
    EXPECT_FALSE(runAsync(CapturePermissionService(clock, desktop).snapshot(chinese)).speechModel);

    desktop.speechModelReadinessProbe = [](QString language) -> Async<bool> { co_return language == english; };
    desktop.bundledSpeechModelReadinessProbe = no;
    CapturePermissionService service(clock, desktop);
    EXPECT_TRUE(runAsync(service.snapshot(english)).speechModel);
    EXPECT_FALSE(runAsync(service.snapshot(chinese)).speechModel);
}
