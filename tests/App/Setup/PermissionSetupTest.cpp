#include "App/Setup/PermissionSetup.h"
#include "Support/FakeClock.h"
#include "Support/FakeEquipment.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace {

using Kind = PermissionSetup::AppPermissionKind;
using State = PermissionSetup::State;

class PermissionSetupTest : public testing::Test {
  protected:
    FakeClock clock;
    TemporaryFolder folder;
    FakeEquipment equipment;
    bool isAccessible = false;
    bool canBeAccessible = true;
    bool hasMicrophone = true;
    bool isWaylandSession = false;
    std::vector<Promise<bool>> screenAnswers;  ///< to each look at the screen
    CapturePermissionService permissionService{
        clock,
        {.screenPreflight = [] { return false; },
         .screenAccessProbe = [this] { return screenAnswers.emplace_back().future(); },
         .isWaylandSession = [this] { return isWaylandSession; },
         .microphoneProbe = [this]() -> Async<bool> { co_return hasMicrophone; },
         .accessibilityProbe = [this]() -> Async<bool> { co_return isAccessible; },
         .accessibilityRequest = [this]() -> Async<bool> { co_return isAccessible = canBeAccessible; }}};
    CaptureSessionService service{clock, folder.path(), permissionService, equipment.maker()};
    Notices notices;
    PermissionSetup setup{service, permissionService, notices};
};

TEST_F(PermissionSetupTest, AccessibilityIsSwitchedOnByAsking) {
    runAsync(setup.refreshPermissions());
    EXPECT_EQ(setup.accessibility(), State::Missing);
    canBeAccessible = false;
    setup.requestPermission(Kind::Accessibility);
    EXPECT_EQ(setup.accessibility(), State::Requesting);
    runAsync(setup.refreshPermissions());
    EXPECT_EQ(setup.accessibility(), State::Unavailable);
    EXPECT_EQ(notices.title(), u"Permission Not Ready");

    notices.dismiss();
    EXPECT_EQ(setup.accessibilityAdvice(), QString());
    canBeAccessible = true;
    setup.requestPermission(Kind::Accessibility);
    runAsync(setup.refreshPermissions());
    EXPECT_EQ(setup.accessibility(), State::Granted);
    EXPECT_TRUE(setup.accessibilityAdvice().contains(u"browser")) << "it has not heard of that yet";
    EXPECT_FALSE(notices.isShown());
    isAccessible = false;
    runAsync(setup.refreshPermissions());
    EXPECT_EQ(setup.accessibility(), State::Missing);
}

TEST_F(PermissionSetupTest, SaysAtOnceWhatNoRequestCanChange) {
    runAsync(setup.refreshPermissions());
    EXPECT_EQ(setup.screenRecording(), State::Missing);
    EXPECT_EQ(setup.sessionObstacle(), QString());
    hasMicrophone = false;
    isWaylandSession = true;
    runAsync(setup.refreshPermissions());
    EXPECT_EQ(setup.screenRecording(), State::Unavailable);
    EXPECT_TRUE(setup.sessionObstacle().contains(u"GNOME on Xorg"));
    EXPECT_EQ(setup.microphone(), State::Unavailable);
    EXPECT_TRUE(setup.reasonFor(Kind::Microphone).startsWith(u"No microphone was found."));
    hasMicrophone = true;
    runAsync(setup.refreshPermissions());
    EXPECT_EQ(setup.microphone(), State::Granted);
}

TEST_F(PermissionSetupTest, AnOldLookTakesNothingBack) {
    const auto answerScreen = [this](size_t look) {
        screenAnswers.at(look).resolve(true);
        runPendingEvents();
    };
    setup.requestPermission(Kind::ScreenRecording);
    runPendingEvents();
    answerScreen(0);
    EXPECT_EQ(setup.screenRecording(), State::Granted);

    setup.refresh();  // has seen that accessibility is off, and waits for the screen
    runPendingEvents();
    setup.requestPermission(Kind::Accessibility);
    runPendingEvents();
    answerScreen(2);
    EXPECT_EQ(setup.accessibility(), State::Granted);
    answerScreen(1);
    EXPECT_EQ(setup.accessibility(), State::Granted);
}

}  // namespace
