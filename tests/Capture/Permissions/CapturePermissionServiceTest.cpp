#include "Capture/Permissions/CapturePermissionService.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"

#include <gtest/gtest.h>

using enum CapturePermissionRequestDisposition;

namespace {

const QString english = QStringLiteral("en-US");

/// A desktop that allows everything.
CapturePermissionProbes willingDesktop() {
    const auto yes = []() -> Async<bool> { co_return true; };
    return {
        .screenPreflight = [] { return true; },
        .screenAccessRequest = [] { return true; },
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

    const auto result = runAsync(service.requestScreenRecording(english));
    EXPECT_EQ(result.disposition, granted);
    EXPECT_FALSE(result.requiresRelaunch);
    EXPECT_TRUE(result.snapshot.screenRecording);
}

TEST(CapturePermissionService, KnowsWhenTheScreenWaitsForARelaunch) {
    FakeClock clock;
    for (const bool isAllowed : {true, false}) {
        CapturePermissionProbes desktop = willingDesktop();
        desktop.screenAccessRequest = [=] { return isAllowed; };
        desktop.screenAccessProbe = []() -> Async<bool> {
            throw Error(QStringLiteral("no display"));
            co_return true;
        };
        CapturePermissionService service(clock, desktop);
        const auto result = runAsync(service.requestScreenRecording(english));
        EXPECT_EQ(result.disposition, awaitingSystemSettings);
        EXPECT_EQ(result.requiresRelaunch, isAllowed);
        EXPECT_FALSE(result.shouldPresentFailure());
    }
}

TEST(CapturePermissionService, DoesNotWaitForAScreenThatHangs) {
    FakeClock clock;
    CapturePermissionProbes desktop = willingDesktop();
    const Promise<bool> never;
    desktop.screenAccessProbe = [=] { return never.future(); };
    CapturePermissionService service(clock, desktop);
    std::optional<CapturePermissionRequestResult> result;
    AsyncScope scope;
    scope.start([&]() -> Async<> { result = co_await service.requestScreenRecording(english); });
    clock.advance(std::chrono::milliseconds(4999));
    EXPECT_FALSE(result);
    clock.advance(std::chrono::milliseconds(1));
    ASSERT_TRUE(result);
    EXPECT_FALSE(result->snapshot.screenRecording);
}

TEST(CapturePermissionService, TellsRefusalsFromRestrictions) {
    FakeClock clock;
    struct Case {
        MicrophoneAuthorization authorization;
        bool isConnected;
        CapturePermissionRequestDisposition disposition;
        bool isFailure;
    };
    for (const auto& [authorization, isConnected, disposition, isFailure] : {
             Case{MicrophoneAuthorization::authorized, true, granted, false},
             Case{MicrophoneAuthorization::authorized, false, unavailable, true},
             Case{MicrophoneAuthorization::denied, true, denied, true},
             Case{MicrophoneAuthorization::restricted, true, unavailable, true},
         }) {
        CapturePermissionProbes desktop = willingDesktop();
        desktop.microphoneAuthorization = [=] { return authorization; };
        desktop.microphoneProbe = [=]() -> Async<bool> { co_return isConnected; };
        CapturePermissionService service(clock, desktop);
        const auto result = runAsync(service.requestMicrophone(english));
        EXPECT_EQ(result.disposition, disposition);
        EXPECT_EQ(result.shouldPresentFailure(), isFailure);
        EXPECT_EQ(result.snapshot.microphone, disposition == granted);
    }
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
