#include "Style/UserHands.h"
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

TEST(FinishEditsQuestion, IsNotAnsweredByWhoGoesOnTyping) {
    const TemporaryFolder home;
    const TestApplication app(home);
    Notices& notices = *app.model->notices();
    DetailPane pane;
    pane.setApp(app.model.get());
    OrvelWorkbenchNavigation navigation;
    QmlWindow window(R"(TextField {
        focus: true
        FinishEditsQuestion { notices: window.messages; navigation: window.places; pane: window.page }
    })",
                     {{u"messages"_s, QVariant::fromValue(&notices)},
                      {u"places"_s, QVariant::fromValue(&navigation)},
                      {u"page"_s, QVariant::fromValue(&pane)}});
    bool goesOn = false;
    app.model->activity()->set(&Activity::State::isEditing, true);
    const auto ask = [&](bool isCalledNow) {
        notices.askToFinishEdits(u"Another task must wait."_s, [&] { goesOn = true; }, isCalledNow);
    };
    const auto isAsked = [&] { return window.focused() == u"Save Changes"; };

    window.click({700, 500});
    ask(true);
    waitUntil(isAsked);
    window.press(Qt::Key_Space, {}, 0, u" "_s);
    window.type(u"and"_s);
    window.press(Qt::Key_Return);
    EXPECT_TRUE(isAsked());
    waitUntil([] { return !UserHands::shared().areKeysDropped(); });
    window.press(Qt::Key_Escape);
    waitUntil([&] { return window.focused().isEmpty(); });
    EXPECT_FALSE(goesOn);

    window.type(u"Open"_s);
    ask(false);
    window.type(u" the list"_s);
    EXPECT_EQ(window.focused(), u"Open the list");
    waitUntil(isAsked);
    waitUntil([] { return !UserHands::shared().areKeysDropped(); });
    window.press(Qt::Key_Return);
    EXPECT_TRUE(goesOn);
}

TEST(FinishEditsQuestion, OffersToKeepWhatCouldNotBeSaved) {
    const TemporaryFolder home;
    const TestApplication app(home);
    AppModel& model = *app.model;
    model.naming()->handleCompletedCapture(app.recorded());
    model.naming()->setNewTaskNameDraft(u"Report"_s);
    model.naming()->confirmNewTaskName();
    app.waitForRest();
    const QUuid task = model.tasks().records()[0].id;
    ASSERT_TRUE(model.selection()->chooseOnly(task));
    DetailPane pane;
    pane.setApp(&model);
    waitUntil([&] { return pane.task()->loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
    TaskBundleChanges& changes = *pane.task()->changes();
    changes.updateWorkflow(u"Open the list"_s);
    QFile::remove(*model.tasks().zipPath(task));
    changes.save();
    waitUntil([&] { return !changes.saveErrorMessage().isEmpty(); });

    OrvelWorkbenchNavigation navigation;
    QmlWindow window("FinishEditsQuestion { notices: window.messages; navigation: window.places; pane: window.page }",
                     {{u"messages"_s, QVariant::fromValue(model.notices())},
                      {u"places"_s, QVariant::fromValue(&navigation)},
                      {u"page"_s, QVariant::fromValue(&pane)}});
    EXPECT_FALSE(model.selection()->choose({}));
    waitUntil([&] { return window.focused() == u"Keep for Later"; });
    window.press(Qt::Key_Return);
    waitUntil([&] { return model.selection()->selectedTaskIDs().empty(); });
    EXPECT_TRUE(runAsync(model.revisions()->unsavedChanges().find(task)));
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
