#include "Support/QmlWindow.h"
#include "Support/TestApplication.h"
#include "UI/Detail/DetailPane.h"
#include "UI/OrvelWorkbenchNavigation.h"

using namespace Qt::StringLiterals;

TEST(FinishEditsQuestion, ShowsThePageWhoseChangesAreBeingSaved) {
    const TemporaryFolder home;
    const TestApplication app(home);
    Notices& notices = *app.model->notices();
    DetailPane pane;
    pane.setApp(app.model.get());
    OrvelWorkbenchNavigation navigation;
    navigation.showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::General);
    QmlWindow window("FinishEditsQuestion { notices: window.messages; navigation: window.places; pane: window.page }",
                     {{u"messages"_s, QVariant::fromValue(&notices)},
                      {u"places"_s, QVariant::fromValue(&navigation)},
                      {u"page"_s, QVariant::fromValue(&pane)}});
    bool goesOn = false;
    app.model->activity()->set(&Activity::State::isEditing, true);
    notices.askToFinishEdits(u"Quitting must wait."_s, [&] { goesOn = true; });
    waitUntil([&] { return window.focused() == u"Save Changes"; });
    window.press(Qt::Key_Return);
    EXPECT_EQ(navigation.route(), OrvelWorkbenchNavigation::OrvelWorkbenchRoute::Bundles);
    EXPECT_TRUE(goesOn);
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
