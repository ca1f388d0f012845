#include "Support/TestApplication.h"

#include <gtest/gtest.h>

using Step = WelcomeTour::AppWelcomeTourStep;

namespace {

/// Somebody who has never seen the application.
class WelcomeTourTest : public testing::Test {
  protected:
    WelcomeTourTest() {
        app.settings().remove(WelcomeTour::completedVersionKey);
        app.restart();
    }
    WelcomeTour& tour() const { return *app.model->welcomeTour(); }
    bool isAskedForPermissions() const { return app.model->permissions()->isShowingOnboarding(); }
    void finish() const {
        tour().completeWelcomeTourAfterPermissionRefresh();
        waitUntil([this] { return !tour().isCompleting(); });
    }

    const TemporaryFolder home;
    TestApplication app{home};
};

}  // namespace

TEST_F(WelcomeTourTest, GoesOnAfterARestartUntilItIsOver) {
    finish();
    tour().deferWelcomeTourPermissionSetup();
    EXPECT_EQ(tour().step(), Step::Introduction) << "there was nothing to agree to yet";

    tour().advanceWelcomeTourToPermissions();
    app.restart();
    EXPECT_EQ(tour().step(), Step::Permissions);
    finish();
    EXPECT_EQ(tour().step(), Step::None);
    app.restart();
    tour().advanceWelcomeTourToPermissions();
    EXPECT_EQ(tour().step(), Step::None);
    EXPECT_FALSE(isAskedForPermissions());

    app.isAccessible = false;
    app.model->activity()->set(&Activity::State::recording, RecordingPhase::recording);
    runAsync(app.model->permissions()->refreshPermissions());
    EXPECT_FALSE(isAskedForPermissions()) << "the user is busy";
    app.restart();
    EXPECT_TRUE(isAskedForPermissions());
}

TEST_F(WelcomeTourTest, NobodyIsAskedForAHeadsetBeforeTheyRecord) {
    tour().advanceWelcomeTourToPermissions();
    finish();
    const auto plug = [this](bool isIn) {
        app.hasMicrophone = isIn;
        app.microphoneChange.resolve();
        waitUntil([&] { return app.model->permissions()->hasCorePermissions() == isIn; });
    };
    app.hasMicrophone = false;
    app.restart();
    EXPECT_FALSE(isAskedForPermissions());

    app.model->recording()->startSession();
    waitUntil([this] { return isAskedForPermissions(); });
    plug(true);
    EXPECT_TRUE(isAskedForPermissions()) << "the user finishes what they were asked for";
    plug(false);
    EXPECT_FALSE(isAskedForPermissions());
}

TEST_F(WelcomeTourTest, WhatWasPutOffIsAskedForOnlyAfterItWasThereOnce) {
    app.isAccessible = false;
    tour().advanceWelcomeTourToPermissions();
    finish();
    EXPECT_EQ(tour().step(), Step::Permissions) << "while something is missing";
    tour().deferWelcomeTourPermissionSetup();
    EXPECT_EQ(tour().step(), Step::None);

    for (const auto& [isAccessible, isAsked] : {std::pair(false, false), {true, false}, {false, true}}) {
        app.isAccessible = isAccessible;
        app.restart();
        EXPECT_EQ(isAskedForPermissions(), isAsked);
    }
}
