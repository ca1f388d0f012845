#include "Style/UserHands.h"
#include "Support/QmlWindow.h"
#include "Support/TestApplication.h"
#include "UI/Detail/DetailPane.h"
#include "UI/OrvelWorkbenchNavigation.h"

using namespace Qt::StringLiterals;

namespace {

class FinishEditsQuestionTest : public testing::Test {
  protected:
    FinishEditsQuestionTest() { pane.setApp(app.model.get()); }

    const TemporaryFolder home;
    const TestApplication app{home};
    Notices& notices = *app.model->notices();
    DetailPane pane;
    OrvelWorkbenchNavigation navigation;
    const QByteArray question =
        "FinishEditsQuestion { notices: window.messages; navigation: window.places; pane: window.page }";
    const QVariantMap properties{{u"messages"_s, QVariant::fromValue(&notices)},
                                 {u"places"_s, QVariant::fromValue(&navigation)},
                                 {u"page"_s, QVariant::fromValue(&pane)}};
};

}  // namespace

TEST_F(FinishEditsQuestionTest, ShowsThePageWhoseChangesAreBeingSaved) {
    navigation.showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::General);
    QmlWindow window(question, properties);
    bool goesOn = false;
    app.model->activity()->set(&Activity::State::isEditing, true);
    notices.askToFinishEdits(u"Quitting must wait."_s, [&] { goesOn = true; });
    waitUntil([&] { return window.focused() == u"Save Changes"; });
    window.press(Qt::Key_Return);
    EXPECT_EQ(navigation.route(), OrvelWorkbenchNavigation::OrvelWorkbenchRoute::Bundles);
    EXPECT_TRUE(goesOn);
}

TEST_F(FinishEditsQuestionTest, IsNotAnsweredByWhoGoesOnTyping) {
    QmlWindow window("TextField { focus: true\n" + question + "}", properties);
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

TEST_F(FinishEditsQuestionTest, OffersToKeepWhatCouldNotBeSaved) {
    AppModel& model = *app.model;
    model.naming()->handleCompletedCapture(app.recorded());
    model.naming()->setNewTaskNameDraft(u"Report"_s);
    model.naming()->confirmNewTaskName();
    app.waitForRest();
    const QUuid task = model.tasks().records()[0].id;
    ASSERT_TRUE(model.selection()->chooseOnly(task));
    waitUntil([&] { return pane.task()->loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
    TaskBundleChanges& changes = *pane.task()->changes();
    changes.updateWorkflow(u"Open the list"_s);
    QFile::remove(*model.tasks().zipPath(task));
    changes.save();
    waitUntil([&] { return !changes.saveErrorMessage().isEmpty(); });

    QmlWindow window(question, properties);
    EXPECT_FALSE(model.selection()->choose({}));
    waitUntil([&] { return window.focused() == u"Keep for Later"; });
    window.press(Qt::Key_Return);
    waitUntil([&] { return model.selection()->selectedTaskIDs().empty(); });
    EXPECT_TRUE(runAsync(model.revisions()->unsavedChanges().find(task)));
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
