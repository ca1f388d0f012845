#include "Support/QmlWindow.h"
#include "Support/TestApplication.h"

using namespace Qt::StringLiterals;
using Step = WelcomeTour::AppWelcomeTourStep;

TEST(WelcomeTourActions, OffersFirstWhatHelps) {
    const TemporaryFolder home;
    TestApplication app(home);
    app.settings().remove(WelcomeTour::completedVersionKey);
    app.isAccessible = false;
    app.restart();
    WelcomeTour& tour = *app.model->welcomeTour();
    PermissionSetup& permissions = *app.model->permissions();
    QmlWindow window(
        "WelcomeTourActions { tour: window.tour; permissions: window.permissions; missingPermission: window.missing }",
        {{u"tour"_s, QVariant::fromValue(&tour)},
         {u"permissions"_s, QVariant::fromValue(&permissions)},
         {u"missing"_s, int(PermissionSetup::AppPermissionKind::Accessibility)}});
    tour.advanceWelcomeTourToPermissions();
    waitUntil([&] { return window.focused() == u"Set Up Accessibility"; });

    app.isWaylandSession = true;  // there nothing can be recorded, whatever is set up
    runAsync(permissions.refreshPermissions());
    waitUntil([&] { return window.focused() == u"Set Up Later and Explore"; });
    window.press(Qt::Key_Return);
    EXPECT_EQ(tour.step(), Step::None);
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
