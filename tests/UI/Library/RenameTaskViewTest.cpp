#include "Support/LibraryTasks.h"
#include "Support/QmlWindow.h"
#include "Support/TestApplication.h"

using namespace Qt::StringLiterals;

TEST(RenameTaskView, LetsTheUserWriteFromTheFirstKeyOnWhateverHappens) {
    const TemporaryFolder home;
    {
        SystemClock clock;
        TaskLibraryStore library(clock, home.path() + u"/Orvel Rududizir/Task Library"_s);
        runAsync(
            library.saveBuiltBundle(builtBundle(home.path(), 1), u"Report"_s, VantleTaskTitleOrigin::userProvided, {}));
    }
    const TestApplication app(home);
    app.model->selection()->selectOnly(taskID(1));
    QmlWindow window("RenameTaskView { model: window.app }", {{u"app"_s, QVariant::fromValue(app.model.get())}});
    RevisionFlow& revisions = *app.model->revisions();

    app.waitForRest();
    revisions.beginRenameSelectedTask();
    waitUntil([&] { return window.focused() == u"Report"; });
    window.type(u"Weekly"_s);
    EXPECT_EQ(revisions.renameDraft(), u"Weekly") << "in place of the old name";
    window.press(Qt::Key_Tab);
    ASSERT_EQ(window.focused(), u"Cancel");
    window.press(Qt::Key_Space);
    ASSERT_FALSE(revisions.isShowingRenameSheet());

    revisions.beginRenameSelectedTask();
    waitUntil([&] { return !window.focused().isEmpty(); });
    window.type(u"Weekly report"_s);
    EXPECT_EQ(revisions.renameDraft(), u"Weekly report");

    app.model->activity()->set(&Activity::State::processing, ProcessingPhase::packaging);
    window.type(u"s"_s);
    window.press(Qt::Key_Return);
    EXPECT_TRUE(revisions.isShowingRenameSheet());
    EXPECT_EQ(revisions.renameDraft(), u"Weekly reports");
    app.model->activity()->set(&Activity::State::processing, ProcessingPhase::idle);
    waitUntil([&] { return app.model->activity()->canMutateTaskLibraryStructure(); });
    window.press(Qt::Key_Return);
    EXPECT_FALSE(revisions.isShowingRenameSheet());
    app.waitForRest();
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
