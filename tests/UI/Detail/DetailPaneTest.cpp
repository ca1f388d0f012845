#include "Core/Files/InputFile.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Support/BundleFiles.h"
#include "Support/LibraryTasks.h"
#include "Support/TestApplication.h"
#include "Support/WavFile.h"
#include "UI/Detail/DetailPane.h"

#include <gmock/gmock.h>

using Kind = DetailPane::Kind;
using Phase = BackgroundWorkJob::Phase;

TEST(DetailPane, ShowsWhatIsSelected) {
    SystemClock clock;
    const TemporaryFolder home;
    const QString folder = home.makeFolder(u"Tasks");
    TaskLibraryStore tasks(clock, folder);
    WorkbenchSelection selection;
    const InitialWorkBundlePreview recording{.id = taskID(9)};
    EXPECT_EQ(DetailPane::choose(selection, tasks), Kind::EmptyLibrary);

    for (uint number = 1; number <= 2; ++number) {
        runAsync(tasks.saveBuiltBundle(builtBundle(home.path(), number), QStringLiteral("Task"),
                                       VantleTaskTitleOrigin::userProvided, {}));
    }
    QFile::remove(*tasks.zipPath(taskID(2)));
    const std::pair<QSet<QUuid>, Kind> cases[] = {
        {{}, Kind::NothingSelected},
        {{taskID(1)}, Kind::Task},
        {{taskID(2)}, Kind::MissingBundle},
        {{taskID(3)}, Kind::NothingSelected},
        {{taskID(1), taskID(2)}, Kind::SeveralTasks},
    };
    for (const auto& [ids, kind] : cases) {
        selection.showPackagingPreview(recording);
        EXPECT_EQ(DetailPane::choose(selection, tasks), Kind::Packaging);
        selection.select(ids);
        EXPECT_EQ(DetailPane::choose(selection, tasks), kind);
    }
}

TEST(DetailPane, LeavesAPageOnlyAtTheUsersWord) {
    const TemporaryFolder home;
    TestApplication app(home);
    AppModel& model = *app.model;
    for (const auto& title : {QStringLiteral("First"), QStringLiteral("Second")}) {
        model.naming()->handleCompletedCapture(app.recorded());
        model.naming()->setNewTaskNameDraft(title);
        model.naming()->confirmNewTaskName();
        app.waitForRest();
    }
    const QUuid first = model.tasks().records()[0].id;
    const QUuid second = model.tasks().records()[1].id;
    const auto shown = [&] { return model.selection()->shownTaskID(); };
    DetailPane pane;
    pane.setApp(&model);
    /// Opens the page of the first task, writes on it and wants to see the second one.
    const auto writeAndLeave = [&] {
        ASSERT_TRUE(model.selection()->chooseOnly(first));
        waitUntil([&] { return pane.task()->loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
        pane.task()->changes()->updateWorkflow(QStringLiteral("Open the list"));
        EXPECT_FALSE(model.selection()->chooseOnly(second));
        EXPECT_TRUE(model.notices()->isAboutEdits());
        EXPECT_EQ(shown(), first);
    };

    writeAndLeave();
    pane.finishEdits(DetailPane::EditsEnd::Discard);
    EXPECT_EQ(shown(), second);

    writeAndLeave();
    model.activity()->set(&Activity::State::processing, ProcessingPhase::transcribing);
    EXPECT_NE(pane.task()->changes()->obstacles().saving, QString());
    pane.finishEdits(DetailPane::EditsEnd::KeepForLater);
    waitUntil([&] { return shown() == second; });
    EXPECT_FALSE(model.activity()->isEditing());
    model.activity()->set(&Activity::State::processing, ProcessingPhase::idle);
    ASSERT_TRUE(model.selection()->chooseOnly(first));
    waitUntil([&] { return pane.task()->changes()->canTakeUpEarlierChanges(); });
    pane.task()->changes()->takeUpEarlierChanges();
    EXPECT_EQ(pane.task()->changes()->workflowText(), QStringLiteral("Open the list"));
    EXPECT_FALSE(model.selection()->chooseOnly(second));
    pane.finishEdits(DetailPane::EditsEnd::Save);
    waitUntil([&] { return shown() == second; });
    ASSERT_EQ(model.tasks().records().size(), 3);

    ASSERT_TRUE(model.selection()->chooseOnly(first));
    waitUntil([&] { return pane.task()->loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
    EXPECT_FALSE(pane.task()->changes()->canTakeUpEarlierChanges()) << "they are saved";
}

namespace {

/// The library holds one task, and its page is open.
class EditedPage : public testing::Test {
  protected:
    EditedPage() {
        CaptureSessionResult recording = app.recorded();
        const SemanticAction copying{.id = QStringLiteral("copying"), .kind = QStringLiteral("copy")};
        recording.events.push_back({.id = QUuid::createUuid(),
                                    .seq = 1,
                                    .type = SemanticAction::eventType,
                                    .offsetMs = 1000,
                                    .source = CaptureChannel::interaction,
                                    .payload = copying.payload()});
        model.naming()->handleCompletedCapture(recording);
        model.naming()->setNewTaskNameDraft(QStringLiteral("Report"));
        model.naming()->confirmNewTaskName();
        app.waitForRest();
        first = model.tasks().records()[0].id;
        model.selection()->chooseOnly(first);
        pane.setApp(&model);
        waitForPage();
    }
    TaskBundleChanges& changes() { return *pane.task()->changes(); }
    void waitForPage() {
        waitUntil([&] { return pane.task()->loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
    }
    void waitForSave() {
        waitUntil([&] { return model.tasks().records().size() > 1 && !changes().isSaving(); });
    }

    const TemporaryFolder home;
    TestApplication app{home};
    AppModel& model = *app.model;
    QUuid first;
    DetailPane pane;
};

}  // namespace

TEST_F(EditedPage, TakesWhatIsWrittenWhileItIsSavedToTheNextVersion) {
    changes().updateWorkflow(QStringLiteral("Open"));
    changes().save();
    changes().updateWorkflow(QStringLiteral("Open the"));  // in time for this version or not: it stays
    waitUntil([&] { return model.tasks().records().size() == 2; });
    EXPECT_EQ(pane.task()->taskID(), first) << "it stays until the next one is read";
    changes().updateWorkflow(QStringLiteral("Open the list"));
    waitForSave();
    EXPECT_EQ(pane.task()->taskID(), model.selection()->shownTaskID());
    EXPECT_NE(pane.task()->taskID(), first);
    EXPECT_EQ(changes().workflowText(), QStringLiteral("Open the list"));
    EXPECT_TRUE(model.activity()->isEditing());
    EXPECT_EQ(changes().earlierChanges(), QString());

    changes().discardChanges();
    EXPECT_THAT(changes().workflowText().toStdString(), testing::StartsWith("Open"));
    ASSERT_TRUE(model.selection()->chooseOnly(first));
    waitForPage();
    EXPECT_EQ(changes().earlierChanges(), QString()) << "the old version keeps nothing of it";
}

TEST_F(EditedPage, TakesWhatIsWrittenWhileItGetsANewNameAlong) {
    bool isLeft = false;
    QObject::connect(&pane, &DetailPane::left, [&](bool goesOn) { isLeft = isLeft || !goesOn; });
    model.revisions()->renameTask(first, QStringLiteral("Weekly report"));
    changes().updateWorkflow(QStringLiteral("Open"));
    waitUntil([&] { return model.tasks().records().size() == 2; });
    changes().updateWorkflow(QStringLiteral("Open the list"));
    waitUntil([&] { return pane.task()->taskID() != first; });
    EXPECT_FALSE(isLeft);
    EXPECT_EQ(pane.task()->taskID(), model.selection()->shownTaskID());
    EXPECT_EQ(changes().workflowText(), QStringLiteral("Open the list"));
    EXPECT_TRUE(changes().hasUnsavedChanges());
    changes().save();
    waitUntil([&] { return model.tasks().records().size() == 3 && !changes().isSaving(); });
    EXPECT_EQ(model.tasks().records()[0].title, QStringLiteral("Weekly report"));
    ASSERT_TRUE(model.selection()->chooseOnly(first));
    waitForPage();
    EXPECT_EQ(changes().earlierChanges(), QString()) << "the old version keeps nothing of it";
}

TEST_F(EditedPage, OffersNothingThatWasTakenBackWhileItGotANewName) {
    const QString original = changes().workflowText();
    model.revisions()->renameTask(first, QStringLiteral("Weekly report"));
    changes().updateWorkflow(QStringLiteral("Open"));
    waitUntil([&] { return model.selection()->shownTaskID() != first; });
    ASSERT_EQ(pane.task()->taskID(), first);
    changes().updateWorkflow(original);
    waitUntil([&] { return pane.task()->taskID() != first; });
    EXPECT_EQ(changes().earlierChanges(), QString());
    EXPECT_EQ(changes().obstacles().writing, QString());
}

TEST_F(EditedPage, OffersEarlierChangesAgainThatAreAskedForWhileItGetsANewName) {
    changes().importSupplements({home.write("note.wav", wavFile(1000))}, VantleBundleSupplementKind::audio);
    waitUntil([&] { return changes().draft()->supplements().size() == 1; });
    for (const bool isLate : {false, true}) {
        const QUuid old = pane.task()->taskID();
        EXPECT_FALSE(model.selection()->choose({}));
        pane.finishEdits(DetailPane::EditsEnd::KeepForLater);
        waitUntil([&] { return !model.selection()->isShowingTask(); });
        ASSERT_TRUE(model.selection()->chooseOnly(old));
        waitForPage();
        model.revisions()->renameTask(old, isLate ? QStringLiteral("Late") : QStringLiteral("Early"));
        if (isLate) waitUntil([&] { return model.selection()->shownTaskID() != old; });
        ASSERT_EQ(pane.task()->taskID(), old);
        isLate ? changes().takeUpEarlierChanges() : changes().discardEarlierChanges();
        waitUntil([&] { return pane.task()->taskID() != old; });
        changes().takeUpEarlierChanges();
        waitUntil([&] { return changes().checkMessage().isEmpty(); });
        EXPECT_EQ(changes().draft()->supplements().size(), 1) << (isLate ? "late" : "early");
    }
}

TEST_F(EditedPage, LeavesItsWordsBehindWhenAnotherVersionIsChosenWhileItGetsANewName) {
    changes().updateWorkflow(QStringLiteral("Open the list"));
    changes().save();
    waitForSave();
    const QUuid next = pane.task()->taskID();
    ASSERT_TRUE(model.selection()->chooseOnly(first));
    waitForPage();

    model.revisions()->renameTask(first, QStringLiteral("Old report"));
    ASSERT_TRUE(model.selection()->chooseOnly(next));
    EXPECT_EQ(pane.task()->taskID(), next) << "what is written now belongs there";
    waitUntil([&] { return model.tasks().records().size() == 3 && !model.activity()->state().isSavingRevision; });
    EXPECT_EQ(model.selection()->shownTaskID(), next);
    EXPECT_EQ(pane.task()->taskID(), next);
}

TEST_F(EditedPage, ShowsTheRecordedStepsAloneWhenTheUsersAreEmptied) {
    const QString recorded = pane.task()->observedActions();
    ASSERT_NE(recorded, QString());
    changes().updateTaskInstruction(QStringLiteral("Report the price"));
    changes().updateWorkflow(QStringLiteral("Mind the date"));
    changes().save();
    waitForSave();
    EXPECT_EQ(pane.task()->observedActions(), recorded);

    changes().updateWorkflow(QString());
    EXPECT_EQ(changes().obstacles().saving, QString());
    changes().save();
    waitUntil([&] { return model.tasks().records().size() > 2 && !changes().isSaving(); });
    EXPECT_EQ(pane.task()->observedActions(), recorded);
    EXPECT_EQ(changes().workflowText(), QString());
    EXPECT_EQ(changes().taskInstructionText(), QStringLiteral("Report the price"));
}

TEST_F(EditedPage, GoesOnToTheNewVersionAlsoWhenItsTaskIsClickedMeanwhile) {
    const QString original = changes().workflowText();
    changes().updateWorkflow(QStringLiteral("Open"));
    changes().save();
    ASSERT_TRUE(model.selection()->chooseOnly(first));
    waitForSave();
    waitForPage();
    EXPECT_NE(model.selection()->shownTaskID(), first);
    EXPECT_EQ(changes().workflowText(), QStringLiteral("Open"));

    ASSERT_TRUE(model.selection()->chooseOnly(first));
    waitForPage();
    EXPECT_EQ(changes().workflowText(), original) << "the old version is as it was";
    EXPECT_FALSE(changes().hasUnsavedChanges());
}

TEST_F(EditedPage, StaysUntilTheWordIsWrittenThatAnInputMethodComposes) {
    pane.setComposing(true);
    changes().updateWorkflow(QStringLiteral("Open"));
    changes().save();
    waitUntil([&] { return model.selection()->shownTaskID() != first; });
    DetailPane other;
    other.setApp(&model);
    waitUntil([&] { return other.task()->loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
    runPendingEvents();  // the next version is read, here too
    EXPECT_EQ(pane.task()->taskID(), first);
    pane.setComposing(false);
    waitUntil([&] { return pane.task()->taskID() != first; });
}

TEST_F(EditedPage, IsLeftWithWhatIsWrittenWhileItIsSaved) {
    model.naming()->handleCompletedCapture(app.recorded());
    model.naming()->setNewTaskNameDraft(QStringLiteral("Other"));
    model.naming()->confirmNewTaskName();
    app.waitForRest();
    const QUuid other = model.selection()->shownTaskID();
    ASSERT_TRUE(model.selection()->chooseOnly(first));
    waitForPage();
    changes().updateWorkflow(QStringLiteral("Open"));
    changes().save();
    waitUntil([&] { return model.activity()->state().isSavingRevision; });
    changes().updateWorkflow(QStringLiteral("Open the list"));
    EXPECT_FALSE(model.selection()->chooseOnly(other));
    waitUntil([&] { return model.notices()->isAboutEdits(); });
    pane.finishEdits(DetailPane::EditsEnd::KeepForLater);
    waitUntil([&] { return model.selection()->shownTaskID() == other; });
    ASSERT_EQ(model.tasks().records().size(), 3);
    const auto& tasks = model.tasks().records();
    const auto next = std::ranges::find(tasks, std::optional(first), &VantleTaskRecord::parentTaskID);
    ASSERT_TRUE(model.selection()->chooseOnly(next->id));
    waitForPage();
    changes().takeUpEarlierChanges();
    EXPECT_EQ(changes().workflowText(), QStringLiteral("Open the list"));
}

TEST_F(EditedPage, HoldsUpWhateverLeavesItUntilItIsSavedAndAsksNothing) {
    int messages = 0;
    QObject::connect(model.notices(), &Notices::changed, &pane, [&] { ++messages; });
    changes().updateWorkflow(QStringLiteral("Open"));
    changes().save();
    EXPECT_FALSE(model.selection()->choose({}));
    model.selection()->chooseOnly(first);  // the user has thought better of it
    model.library()->requestSelectedDeletion();
    waitUntil([&] { return model.library()->pendingDeletionCount() == 1; });
    EXPECT_EQ(model.tasks().records().size(), 2);
    EXPECT_TRUE(model.selection()->isShowingTask());
    model.library()->cancelTaskDeletion();
    waitForSave();
    waitForPage();

    bool quits = false;
    QObject::connect(&model, &AppModel::readyToQuit, &pane, [&] { quits = true; });
    changes().updateWorkflow(QStringLiteral("Open the list"));
    changes().save();
    model.quit();
    waitUntil([&] { return quits; });
    EXPECT_EQ(model.tasks().records().size(), 3);
    EXPECT_EQ(messages, 0);
}

TEST_F(EditedPage, DeletesWhatTheUserHasChosenSinceItIsSaved) {
    changes().updateWorkflow(QStringLiteral("Open"));
    changes().save();
    waitForSave();
    changes().updateWorkflow(QStringLiteral("Open the list"));
    changes().save();
    EXPECT_FALSE(model.selection()->chooseOnly(first));
    const auto press = [&] {  // at the last moment at which the other version is still selected
        if (!model.activity()->isEditing()) model.library()->requestSelectedDeletion();
    };
    QObject::connect(model.activity(), &Activity::changed, &pane, press);
    waitUntil([&] { return model.library()->pendingDeletionCount() == 1; });
    EXPECT_EQ(model.selection()->shownTaskID(), first);
    EXPECT_FALSE(model.library()->pendingDeletionTitles()[0].contains(u"Version"));
}

TEST_F(EditedPage, StaysWithWhatIsWrittenWhenItsFileIsTakenAway) {
    const QString path = *model.tasks().zipPath(first);
    changes().updateWorkflow(QStringLiteral("Open the list"));
    ASSERT_TRUE(QFile::rename(path, home.path(u"away")));
    changes().save();
    waitUntil([&] { return !changes().isSaving(); });
    EXPECT_NE(changes().saveErrorMessage(), QString());
    EXPECT_EQ(changes().workflowText(), QStringLiteral("Open the list"));

    ASSERT_TRUE(QFile::rename(home.path(u"away"), path));
    changes().save();
    waitForSave();
    EXPECT_EQ(changes().workflowText(), QStringLiteral("Open the list"));
    EXPECT_FALSE(changes().hasUnsavedChanges());
}

TEST_F(EditedPage, TellsTheListWhyItsTaskCanNotBeRenamed) {
    EXPECT_EQ(model.activity()->state().readOnlyReason, QString());
    QFile zip(*model.tasks().zipPath(first));
    BundleFiles files = unpacked(zip.fileName());
    files.erase(QStringLiteral("checksums.sha256"));
    ASSERT_TRUE(zip.open(QFile::WriteOnly) && zip.write(packed(files)) > 0);
    zip.close();
    Q_EMIT changes().reopening();
    waitUntil([&] { return !model.activity()->state().readOnlyReason.isEmpty(); });
    EXPECT_EQ(changes().obstacles().renaming, model.activity()->state().readOnlyReason);
}

TEST_F(EditedPage, ReadsAFileAgainThatWasChangedWithoutLosingWhatIsWritten) {
    const QString path = *model.tasks().zipPath(first);
    const QByteArray original = InputFile(path).readAll(1 << 20);
    const auto change = [&](const QByteArray& content) {
        QFile::remove(path);
        QFile file(path);
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(content);
    };
    changes().updateWorkflow(QStringLiteral("Open the list"));
    change(original.chopped(2) + QByteArray("\1\0x", 3));  // the same with a comment
    changes().save();
    waitUntil([&] { return !changes().isSaving(); });
    ASSERT_TRUE(changes().property("isFileChanged").toBool()) << changes().saveErrorMessage().toStdString();
    const TaskBundleDetailViewModel* const page = pane.task();

    change("damaged");
    const QString failure = changes().saveErrorMessage();
    Q_EMIT changes().reopening();
    waitUntil([&] { return changes().saveErrorMessage() != failure; });
    EXPECT_EQ(pane.task(), page) << "it has what the user has written";

    const QString damage = changes().saveErrorMessage();
    QFile::remove(path);
    Q_EMIT changes().reopening();
    EXPECT_NE(changes().saveErrorMessage(), damage) << "now it is gone";
    EXPECT_EQ(pane.task(), page);

    change(original);
    Q_EMIT changes().reopening();
    waitUntil([&] { return pane.task() != page; });
    EXPECT_EQ(changes().workflowText(), QStringLiteral("Open the list"));
    changes().save();
    waitForSave();
    EXPECT_FALSE(changes().hasUnsavedChanges());
}

TEST_F(EditedPage, AsksAboutWhatIsWrittenWhileItIsSavedBeforeItIsLeft) {
    changes().updateWorkflow(QStringLiteral("Open"));
    changes().save();
    EXPECT_FALSE(model.selection()->choose({}));
    waitUntil([&] { return model.activity()->state().isSavingRevision; });
    changes().updateWorkflow(QStringLiteral("Open the list"));
    waitUntil([&] { return model.notices()->isAboutEdits(); });
    EXPECT_EQ(changes().workflowText(), QStringLiteral("Open the list"));
    pane.finishEdits(DetailPane::EditsEnd::Discard);
    EXPECT_FALSE(model.selection()->isShowingTask());
}

TEST_F(EditedPage, StaysWithWhatIsWrittenWhileItIsSavedOnTheWayElsewhere) {
    changes().updateWorkflow(QStringLiteral("Open"));
    EXPECT_FALSE(model.selection()->choose({}));
    pane.finishEdits(DetailPane::EditsEnd::Save);
    waitUntil([&] { return model.activity()->state().isSavingRevision; });
    changes().updateWorkflow(QStringLiteral("Open the list"));
    waitForSave();
    ASSERT_TRUE(model.selection()->isShowingTask());
    EXPECT_EQ(changes().workflowText(), QStringLiteral("Open the list"));
}

TEST(PackagingStatus, TellsWhatTheUserCanDo) {
    struct Case {
        Phase phase;
        std::optional<QString> error;
        QString message;
        double progress;
        bool canResume;
        bool canKeepMaterials;
    };
    const Case cases[] = {
        {Phase::queued, {}, QStringLiteral("Queued"), 0, false, false},
        {Phase::transcribing, {}, QStringLiteral("2 of 4"), 0.5, false, false},
        {Phase::paused, {}, QStringLiteral("Paused"), 0, true, true},
        {Phase::failed, QStringLiteral("disk full"), QStringLiteral("disk full"), 0, true, false},
        {Phase::waitingForResources, {}, QStringLiteral("Waiting for speech resources"), 0, false, false},
        {Phase::waitingForResources, QStringLiteral("offline"), QStringLiteral("offline"), 0, true, true},
    };
    for (const Case& expected : cases) {
        const BackgroundWorkJob job{.phase = expected.phase, .errorMessage = expected.error};
        const auto status = PackagingStatus::of({}, &job, QStringLiteral("2 of 4"), 0.5);
        EXPECT_EQ(status.message, expected.message);
        EXPECT_EQ(status.progress, expected.progress) << expected.message.toStdString();
        EXPECT_EQ(status.canResume, expected.canResume) << expected.message.toStdString();
        EXPECT_EQ(status.canKeepMaterials, expected.canKeepMaterials) << expected.message.toStdString();
    }
    BackgroundWorkJob job;
    job.waitForKeyring(QStringLiteral("password"));
    const auto status = PackagingStatus::of({}, &job, {}, 0);
    EXPECT_EQ(status.message, QStringLiteral("password"));
    EXPECT_FALSE(status.canResume) << "the desktop asks for it, and the job goes on by itself";
}
