#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Support/TestApplication.h"

#include <gmock/gmock.h>

namespace {

class AppModelTest : public testing::Test {
  protected:
    void nameIt(const QString& name) {
        app.model->naming()->setNewTaskNameDraft(name);
        app.model->naming()->confirmNewTaskName();
    }
    void waitForRest() {
        waitUntil([this] {
            const Activity& activity = *app.model->activity();
            return !activity.needsTerminationPreparation() && !activity.state().hasActiveJobs;
        });
    }
    const std::vector<VantleTaskRecord>& tasks() const { return app.model->tasks().records(); }
    QStringList sessions() const {
        return QDir(app.folders.captures()).entryList(QDir::AllDirs | QDir::NoDotAndDotDot);
    }

    const TemporaryFolder home;
    TestApplication app{home};
};

TEST_F(AppModelTest, ARecordingBecomesATaskAndLeavesNothingBehind) {
    const CaptureSessionResult recording = app.recorded();
    app.model->naming()->handleCompletedCapture(recording);
    nameIt(QStringLiteral("  Weekly report\n"));
    waitForRest();

    ASSERT_EQ(tasks().size(), 1) << app.model->jobs()->all()[0].errorMessage.value_or(QString()).toStdString();
    EXPECT_EQ(tasks()[0].title, u"Weekly report");
    EXPECT_EQ(app.model->selection()->selectedTaskID(), tasks()[0].id);
    const auto bundle =
        VantleBundleInspector(app.folders.temporary()).inspect(*app.model->tasks().zipPath(tasks()[0].id));
    EXPECT_EQ(bundle.manifest.bundleID, tasks()[0].id);
    EXPECT_EQ(app.model->jobs()->all()[0].phase, BackgroundWorkJob::Phase::completed);
    EXPECT_THAT(sessions(), testing::IsEmpty());
    EXPECT_FALSE(app.model->notices()->isShown());
}

TEST_F(AppModelTest, AnUnnamedRecordingIsThereAgainAfterQuitting) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->setNewTaskNameDraft(QStringLiteral("Weekly"));
    app.quit();
    app.restart();
    const auto& pending = app.model->unfinishedRecordings()->pendingTranscriptions();
    ASSERT_EQ(pending.size(), 1);
    EXPECT_EQ(pending[0].title, u"Weekly");
    EXPECT_EQ(app.model->activity()->state().recording, RecordingPhase::idle);

    app.model->naming()->resumePendingTranscription(pending[0].id);
    waitUntil([this] { return tasks().size() == 1; });
}

TEST_F(AppModelTest, StaysAndTellsWhyWhenARecordingCantBeKept) {
    app.model->recording()->startSession();
    waitUntil([this] { return app.model->activity()->isRecording(); });
    app.model->quit();  // the files of this recording exist only in the test
    waitUntil([this] { return app.model->notices()->title() == u"Cannot Quit Safely Yet"; });
    EXPECT_EQ(app.captureService.state().phase, CaptureSessionState::idle);
    EXPECT_FALSE(app.model->activity()->isTerminating());
    EXPECT_TRUE(app.model->activity()->isAwaitingTaskName());
}

TEST_F(AppModelTest, ADiscardedRecordingCanBeRestoredAndNamed) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->setNewTaskNameDraft(QStringLiteral("Draft"));
    app.model->naming()->abandon();
    waitUntil([this] { return !app.model->naming()->isBusy(); });
    EXPECT_EQ(app.model->naming()->notices()->message(), u"");
    waitUntil([this] { return app.model->trash()->recoveryEntries().size() == 1; });
    EXPECT_EQ(app.model->activity()->state().recording, RecordingPhase::idle);
    EXPECT_THAT(sessions(), testing::IsEmpty());

    waitForRest();
    app.model->trash()->restoreRecoveryEntry(app.model->trash()->recoveryEntries()[0].id);
    waitUntil([this] { return app.model->activity()->isAwaitingTaskName(); });
    EXPECT_EQ(app.model->naming()->newTaskNameDraft(), u"Draft");
    waitUntil([this] { return app.model->activity()->state().trash == TrashPhase::idle; });
    app.model->naming()->confirmNewTaskName();
    waitUntil([this] { return tasks().size() == 1; });
    waitForRest();
    EXPECT_THAT(sessions(), testing::IsEmpty());
}

TEST_F(AppModelTest, TheTrashChangesAlsoWhenItIsJustBeingListed) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->abandon();
    waitUntil([this] { return app.model->trash()->recoveryEntries().size() == 1; });
    waitForRest();

    AsyncScope work;
    work.start(app.model->trash()->refreshRecoveryEntries());
    waitUntil([this] { return app.model->activity()->state().trash == TrashPhase::loading; });
    app.model->trash()->permanentlyDeleteRecoveryEntries({app.model->trash()->recoveryEntries()[0].id});
    waitUntil([this] { return app.model->trash()->recoveryEntries().empty(); });
    waitUntil([this] { return app.model->activity()->state().trash == TrashPhase::idle; });
}

TEST_F(AppModelTest, ADeletedTaskComesBackFromTheTrash) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    nameIt(QStringLiteral("Weekly report"));
    waitForRest();
    const VantleTaskRecord task = tasks().at(0);
    app.model->library()->requestTaskDeletion(task.id);
    EXPECT_EQ(app.model->library()->pendingDeletionCount(), 1);
    app.model->library()->deleteSelectedTasks();
    waitUntil([this] { return app.model->trash()->recoveryEntries().size() == 1; });
    EXPECT_THAT(tasks(), testing::IsEmpty());
    EXPECT_THAT(app.model->selection()->selectedTaskIDs(), testing::IsEmpty());

    waitForRest();
    app.model->trash()->restoreRecoveryEntry(app.model->trash()->recoveryEntries()[0].id);
    waitUntil([this] { return !tasks().empty(); });
    EXPECT_EQ(tasks()[0], task);
}

}  // namespace
