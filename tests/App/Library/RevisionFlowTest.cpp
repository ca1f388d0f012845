#include "Bundle/Editing/VantleBundleDraftError.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Support/BundleFiles.h"
#include "Support/TestApplication.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {

class RevisionFlowTest : public testing::Test {
  protected:
    RevisionFlowTest() {
        app.model->naming()->handleCompletedCapture(app.recorded());
        app.model->naming()->setNewTaskNameDraft(u"Old"_s);
        app.model->naming()->confirmNewTaskName();
        app.waitForRest();
    }
    RevisionFlow& revisions() const { return *app.model->revisions(); }
    WorkbenchSelection& selection() const { return *app.model->selection(); }
    const std::vector<VantleTaskRecord>& tasks() const { return app.model->tasks().records(); }
    std::vector<QString> titles() const {
        std::vector<QString> titles;
        std::ranges::transform(tasks(), std::back_inserter(titles), &VantleTaskRecord::title);
        return titles;
    }
    VantleBundleDraft draftOf(const VantleTaskRecord& task) const {
        const QString zip = *app.model->tasks().zipPath(task.id);
        return VantleBundleDraft(
            std::make_shared<VantleBundleInspection>(VantleBundleInspector(app.folders.temporary()).inspect(zip)));
    }
    QStringList temporaryFiles() const {
        return QDir(app.folders.temporary()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot);
    }

    const TemporaryFolder home;
    TestApplication app{home};
};

}  // namespace

TEST_F(RevisionFlowTest, ANewNameIsANewTaskBesideTheOldOne) {
    const QUuid old = tasks()[0].id;
    const QStringList filesBefore = temporaryFiles();
    revisions().beginRenameSelectedTask();
    EXPECT_EQ(revisions().renameDraft(), u"Old");
    revisions().setRenameDraft(u" \n"_s);
    revisions().commitRename();
    EXPECT_TRUE(revisions().isShowingRenameSheet());

    revisions().setRenameDraft(u" New\n"_s);
    revisions().commitRename();
    EXPECT_FALSE(revisions().isShowingRenameSheet());
    EXPECT_FALSE(app.model->activity()->canMutateTaskLibraryStructure());
    app.waitForRest();
    EXPECT_THAT(titles(), ElementsAre(u"New"_s, u"Old"_s)) << app.model->notices()->message().toStdString();
    EXPECT_EQ(tasks()[0].parentTaskID, old);
    EXPECT_EQ(tasks()[0].titleOrigin, VantleTaskTitleOrigin::userProvided);
    EXPECT_EQ(selection().selectedTaskID(), tasks()[0].id);
    EXPECT_EQ(app.model->delivery()->dispatchMessage(), u"Changes saved. You can now hand this to AI.");
    EXPECT_EQ(draftOf(tasks()[0]).source().manifest.title, u"New");
    EXPECT_EQ(temporaryFiles(), filesBefore);

    for (const QString& same : {u" New "_s, u" "_s}) revisions().renameTask(tasks()[0].id, same);
    app.waitForRest();
    EXPECT_EQ(tasks().size(), 2);
}

TEST_F(RevisionFlowTest, TheUserLearnsWhyABundleCanNotBeRenamed) {
    QFile zip(*app.model->tasks().zipPath(tasks()[0].id));
    BundleFiles files = unpacked(zip.fileName());
    files.erase(u"checksums.sha256"_s);
    ASSERT_TRUE(zip.open(QFile::WriteOnly) && zip.write(packed(files)) > 0);
    zip.close();
    revisions().renameTask(tasks()[0].id, u"New"_s);
    app.waitForRest();
    EXPECT_TRUE(app.model->notices()->message().startsWith(u"This earlier bundle has no complete verification record."))
        << app.model->notices()->message().toStdString();
    EXPECT_THAT(titles(), ElementsAre(u"Old"_s));
}

TEST_F(RevisionFlowTest, ANameThatIsGivenWhileTheTrashIsReadIsKept) {
    app.model->activity()->set(&Activity::State::trash, TrashPhase::loading);
    revisions().renameTask(tasks()[0].id, u"New"_s);
    app.model->activity()->set(&Activity::State::trash, TrashPhase::idle);
    waitUntil([this] { return tasks().size() == 2; });
    app.waitForRest();
    EXPECT_THAT(titles(), ElementsAre(u"New"_s, u"Old"_s));
}

TEST_F(RevisionFlowTest, ANameWaitsForTheLibraryAndIsForTheLastVersion) {
    const QUuid old = tasks()[0].id;
    Activity& activity = *app.model->activity();
    activity.set(&Activity::State::hasActiveJobs, true);
    revisions().renameTask(old, u"New"_s);
    revisions().renameTask(old, u" Newer "_s);
    ASSERT_TRUE(revisions().newName(old));
    EXPECT_EQ(*revisions().newName(old), u"Newer");

    VantleBundleDraft draft = draftOf(tasks()[0]);
    draft.setUserTaskInstruction(u"Open the list."_s);
    const QUuid changed = runAsync(revisions().saveTaskRevision(draft, old)).id;
    EXPECT_THAT(titles(), ElementsAre(u"Old"_s, u"Old"_s));
    EXPECT_FALSE(revisions().newName(old));
    activity.set(&Activity::State::hasActiveJobs, false);
    waitUntil([&] { return activity.state().isSavingRevision; });
    // What is typed while the name is being saved comes after it.
    revisions().renameTask(changed, u"Newest"_s);
    waitUntil([this] { return tasks().size() == 4; });
    app.waitForRest();
    EXPECT_THAT(titles(), ElementsAre(u"Newest"_s, u"Newer"_s, u"Old"_s, u"Old"_s));
    EXPECT_EQ(tasks()[1].parentTaskID, changed);
}

TEST_F(RevisionFlowTest, ANameThatWaitsOutlivesQuittingAndACrash) {
    for (const bool isQuit : {true, false}) {
        const QUuid old = tasks()[0].id;
        const QString name = isQuit ? u"New"_s : u"Newer"_s;
        app.model->activity()->set(&Activity::State::hasActiveJobs, true);
        revisions().renameTask(old, name);
        if (isQuit) app.quit();
        app.restart();
        waitUntil([&] { return tasks()[0].title == name; });
        app.waitForRest();
        EXPECT_EQ(tasks()[0].parentTaskID, old);
        app.restart();
        app.waitForRest();
        EXPECT_EQ(tasks()[0].title, name);
    }
    EXPECT_THAT(titles(), ElementsAre(u"Newer"_s, u"New"_s, u"Old"_s));
}

TEST_F(RevisionFlowTest, ANameForATaskThatIsBeingDeletedHoldsUpNoOther) {
    const QUuid old = tasks()[0].id;
    revisions().renameTask(old, u"New"_s);
    app.waitForRest();
    LibraryFlow& library = *app.model->library();
    library.requestTaskDeletion(tasks()[0].id);
    library.deleteSelectedTasks();
    revisions().renameTask(tasks()[0].id, u"Gone"_s);
    revisions().renameTask(old, u"Other"_s);
    waitUntil([this] { return titles() == std::vector{u"Other"_s, u"Old"_s}; });
    app.waitForRest();
    EXPECT_FALSE(app.model->notices()->isShown());
}

TEST_F(RevisionFlowTest, TheTaskGetsTheNameThatTheUserWasAskedFor) {
    const QUuid old = tasks()[0].id;
    revisions().beginRenameSelectedTask();
    revisions().setRenameDraft(u"New"_s);
    selection().select({});  // as when a recording has become a task
    revisions().commitRename();
    app.waitForRest();
    EXPECT_THAT(titles(), ElementsAre(u"New"_s, u"Old"_s));
    EXPECT_EQ(tasks()[0].parentTaskID, old);
}

TEST_F(RevisionFlowTest, UnsavedChangesGoAlongToTheNewName) {
    const QUuid old = tasks()[0].id;
    UnsavedChanges& unsaved = revisions().unsavedChanges();
    unsaved.keep(old, {.taskInstruction = u"typed before the crash"_s});
    revisions().renameTask(old, u"New"_s);
    app.waitForRest();
    ASSERT_THAT(titles(), ElementsAre(u"New"_s, u"Old"_s));
    EXPECT_EQ(runAsync(unsaved.find(tasks()[0].id))->taskInstruction, u"typed before the crash");
    EXPECT_FALSE(runAsync(unsaved.find(old)));
}

TEST_F(RevisionFlowTest, ASavedRevisionLeavesTheUserWhereTheyAre) {
    VantleBundleDraft draft = draftOf(tasks()[0]);
    draft.setUserTaskInstruction(u"Open the list."_s);
    const QUuid source = tasks()[0].id;
    EXPECT_THROW(runAsync(revisions().saveTaskRevision(draft, QUuid::createUuid())), Error);

    AsyncScope work;
    Async<VantleTaskRecord> saving = work.run(revisions().saveTaskRevision(draft, source));
    waitUntil([this] { return app.model->activity()->state().isSavingRevision; });
    EXPECT_THROW(runAsync(revisions().saveTaskRevision(draft, source)), Error);
    selection().select({});
    // Whoever quits now wants the change, too.
    app.quit();
    EXPECT_EQ(runAsync(std::move(saving)).revisionNumber, 2);
    EXPECT_EQ(tasks().size(), 2);
    EXPECT_EQ(selection().selectedTaskID(), std::nullopt);
}

TEST_F(RevisionFlowTest, TellsWhyATaskCantBeRenamed) {
    const QString zip = *app.model->tasks().zipPath(tasks()[0].id);
    QFile::setPermissions(zip, QFile::ReadOwner | QFile::WriteOwner);
    QFile(zip).resize(100);
    revisions().renameTask(tasks()[0].id, u"New"_s);
    waitUntil([this] { return app.model->notices()->title() == u"Could Not Rename"; });
    EXPECT_THAT(titles(), ElementsAre(u"Old"_s));
    EXPECT_TRUE(app.model->activity()->canMutateTaskLibraryStructure());
}
