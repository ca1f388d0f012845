#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Capture/Transcription/AppleFileTranscriptionEngine.h"
#include "Capture/Transcription/SealedAudioFileReader.h"
#include "Core/Async/NextSignal.h"
#include "Core/ErrorReport.h"
#include "Core/Files/Copy.h"
#include "Core/Files/Move.h"
#include "Core/Models/Session/KnownGaps.h"
#include "Core/Models/Transcription/TranscriptionFailures.h"
#include "Platform/Media/AudioFileWriter.h"
#include "Platform/Media/SealAudioFile.h"
#include "Support/FullDisk.h"
#include "Support/TestApplication.h"
#include "Support/WavFile.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Phase = BackgroundWorkJob::Phase;

namespace {

class AppModelTest : public testing::Test {
  protected:
    void nameIt(const QString& name) {
        app.model->naming()->setNewTaskNameDraft(name);
        app.model->naming()->confirmNewTaskName();
    }
    /// Quits the moment the work on a recording has come so far.
    void quitAt(double progress) const {
        AppModel& model = *app.model;
        Async<> ready = nextSignal(model, &AppModel::readyToQuit);
        QObject::connect(model.processing(), &CaptureProcessing::progressChanged, &model, [&model, progress] {
            if (model.processing()->progress() >= progress) model.quit();
        });
        runAsync(std::move(ready));
    }
    /// The only job there is.
    const BackgroundWorkJob& job() const { return app.model->jobs()->all().at(0); }
    void resumeJob() const {
        app.model->worker()->resumeBackgroundJob(job().id);
        app.waitForRest();
    }
    VantleBundleInspection taskBundle() const {
        const QString zip = *app.model->tasks().zipPath(tasks().at(0).id);
        return VantleBundleInspector(app.folders.temporary()).inspect(zip);
    }
    std::vector<TranscriptSegment> narration() const { return taskBundle().transcript; }
    const std::vector<VantleTaskRecord>& tasks() const { return app.model->tasks().records(); }
    QStringList sessions() const {
        return QDir(app.folders.captures()).entryList(QDir::AllDirs | QDir::NoDotAndDotDot);
    }

    /// The disk is full, or has room again, until withFilesLimitedTo() ends.
    static void limitFiles(rlim_t bytes) {
        const rlimit limit{.rlim_cur = bytes, .rlim_max = RLIM_INFINITY};
        ::setrlimit(RLIMIT_FSIZE, &limit);
    }
    /// There is room again when the work on a recording has ended, before that is noted.
    void makeRoomAtEnd(QObject* context) const {
        QObject::connect(app.model->processing(), &CaptureProcessing::progressChanged, context, [this] {
            if (app.model->activity()->state().processing == ProcessingPhase::idle) limitFiles(RLIM_INFINITY);
        });
    }

    const TemporaryFolder home;
    TestApplication app{home};
};

TEST_F(AppModelTest, ARecordingBecomesATaskAndLeavesNothingBehind) {
    const CaptureSessionResult recording = app.recorded();
    app.model->naming()->handleCompletedCapture(recording);
    nameIt(QStringLiteral("  Weekly report\n"));
    app.waitForRest();

    ASSERT_EQ(tasks().size(), 1) << app.model->jobs()->all()[0].errorMessage.value_or(QString()).toStdString();
    EXPECT_EQ(tasks()[0].title, u"Weekly report");
    EXPECT_EQ(app.model->selection()->selectedTaskID(), tasks()[0].id);
    const auto bundle =
        VantleBundleInspector(app.folders.temporary()).inspect(*app.model->tasks().zipPath(tasks()[0].id));
    EXPECT_EQ(bundle.manifest.bundleID, tasks()[0].id);
    EXPECT_EQ(app.model->jobs()->all()[0].phase, Phase::completed);
    EXPECT_THAT(sessions(), testing::IsEmpty());
    EXPECT_FALSE(app.model->notices()->isShown());

    BackgroundWorkJob other = job();
    EXPECT_EQ(runAsync(app.model->jobs()->resultInLibrary(other)), tasks()[0]);
    other.outputSHA256 = QString(64, u'0');
    EXPECT_THROW(runAsync(app.model->jobs()->resultInLibrary(other)), Error) << "that is not what it has made";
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
    EXPECT_TRUE(app.model->activity()->isAwaitingTaskName());
    EXPECT_EQ(app.model->naming()->newTaskNameDraft(), u"Weekly");
}

TEST_F(AppModelTest, TellsWhatIsThereOfARecordingWhoseResumePointCannotBeSaved) {
    const auto told = [this](const CaptureSessionResult& recording) {
        app.model->naming()->handleCompletedCapture(recording);
        waitUntil([this] { return app.model->notices()->isShown(); });
        return app.model->notices()->title() + u": "_s + app.model->notices()->message();
    };
    withFilesLimitedTo(0, [&] {
        EXPECT_TRUE(
            told(app.recorded())
                .startsWith(u"Recording Preserved; Resume Point Not Saved: The resume point could not be saved: "
                            u"the disk takes no file of this size. The recording itself is there"_s));
    });
    app.model->naming()->abandon();
    app.waitForRest();
    app.model->notices()->dismiss();
    const CaptureSessionResult lost = app.recorded();
    ASSERT_TRUE(QDir(lost.workingDirectory).removeRecursively());
    EXPECT_TRUE(told(lost).startsWith(u"The Files of This Recording Are Missing: "_s));
}

TEST_F(AppModelTest, KeepsNoRecordingThatBrokeOffBeforeAnythingWasSaved) {
    const auto brokenOff = [this](const QByteArray& sound, bool hasPictures) {
        CaptureSessionResult recording = app.narrated();
        recording.stopReason = CaptureStopReason::coreCollectorFailure;
        recording.failureReasons = {u"microphone: The disk is full."_s};
        Files::write(*recording.audioPath, sound);
        if (!hasPictures) {
            std::erase_if(recording.assets, [&](const auto& asset) { return asset.sourcePath != recording.audioPath; });
        }
        app.model->naming()->handleCompletedCapture(recording);
        return recording;
    };
    brokenOff({}, false);
    EXPECT_EQ(app.model->activity()->state().recording, RecordingPhase::idle);
    EXPECT_EQ(app.model->notices()->title(), u"Nothing Was Recorded");
    EXPECT_EQ(app.model->notices()->message(), u"The recording ended early: The disk is full.");
    EXPECT_THAT(sessions(), testing::IsEmpty());

    for (const auto& [sound, hasPictures] : {std::pair("", true), {"s", false}}) {
        const CaptureSessionResult recording = brokenOff(sound, hasPictures);
        EXPECT_TRUE(app.model->activity()->isAwaitingTaskName());
        EXPECT_TRUE(QFile::exists(recording.workingDirectory));
        app.model->naming()->abandon();
        app.waitForRest();
    }
}

TEST_F(AppModelTest, KeepsANameWhenTheDesktopMayEndAndGoesOnIfItDoesNot) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->setNewTaskNameDraft(u"Weekly"_s);
    runAsync(app.model->keepRecording());
    EXPECT_TRUE(app.model->activity()->isAwaitingTaskName());
    EXPECT_FALSE(app.model->activity()->isTerminating());
    app.restart();
    ASSERT_EQ(app.model->unfinishedRecordings()->pendingTranscriptions().size(), 1);
    EXPECT_EQ(app.model->unfinishedRecordings()->pendingTranscriptions()[0].title, u"Weekly");
}

TEST_F(AppModelTest, AHalfTypedNameOutlivesAProgramThatIsKilled) {
    const CaptureSessionResult recording = app.recorded();
    app.model->naming()->handleCompletedCapture(recording);
    app.model->naming()->setNewTaskNameDraft(u"Wee"_s);
    app.model->naming()->setNewTaskNameDraft(u"Weekly"_s);
    const auto unfinished = [this] { return app.model->unfinishedRecordings(); };
    waitUntil([&] {
        runAsync(unfinished()->refreshPendingTranscriptions());
        const auto& kept = unfinished()->pendingTranscriptions();
        return kept.size() == 1 && kept[0].title == u"Weekly";
    });
    app.restart();
    ASSERT_EQ(unfinished()->pendingTranscriptions().size(), 1);
    EXPECT_EQ(unfinished()->pendingTranscriptions()[0].title, u"Weekly");
}

TEST_F(AppModelTest, ARecordingThatWasCutOffNeedsNotAllItsPictures) {
    CaptureSessionResult recording = app.narrated();
    recording.completeness = SessionCompleteness::partial;
    runAsync(app.model->unfinishedRecordings()->saveRunning(recording));
    Files::remove(recording.assets[0].sourcePath);
    app.restart();
    const auto& pending = app.model->unfinishedRecordings()->pendingTranscriptions();
    ASSERT_EQ(pending.size(), 1);
    app.model->naming()->resumePendingTranscription(pending[0].id);
    nameIt(u"Weekly report"_s);
    app.waitForRest();
    ASSERT_EQ(tasks().size(), 1);
    EXPECT_EQ(narration(), app.speech.outcome.segments);
}

TEST_F(AppModelTest, ARecordingThatHasLostSomethingGoesOnOrIntoTheTrash) {
    const auto resume = [&] {
        app.restart();
        EXPECT_FALSE(app.model->notices()->isShown()) << app.model->notices()->message().toStdString();
        const auto& pending = app.model->unfinishedRecordings()->pendingTranscriptions();
        ASSERT_EQ(pending.size(), 1);
        app.model->naming()->resumePendingTranscription(pending[0].id);
        EXPECT_FALSE(app.model->naming()->endReason().isEmpty());
    };
    for (const bool isRecordDamaged : {false, true}) {
        for (const bool goesOn : {true, false}) {
            const CaptureSessionResult recording = app.narrated();
            runAsync(app.model->unfinishedRecordings()->save(recording, {}));
            const QString lost = isRecordDamaged ? RecordingPlaces::waitingMarker(recording.workingDirectory)
                                                 : recording.assets[0].sourcePath;
            Files::remove(lost);
            if (isRecordDamaged) Files::write(lost, "{");
            const auto before = tasks().size();
            const auto discarded = app.model->trash()->recoveryEntries().size();
            resume();
            if (goesOn) {
                nameIt(u"Weekly report"_s);
                app.waitForRest();
                ASSERT_EQ(tasks().size(), before + 1);
                EXPECT_EQ(narration(), app.speech.outcome.segments);
            } else {
                app.model->naming()->abandon();
                waitUntil([&] { return app.model->trash()->recoveryEntries().size() == discarded + 1; });
            }
            EXPECT_FALSE(Files::exists(recording.workingDirectory));
        }
    }
}

TEST_F(AppModelTest, ALostNarrationIsNotTakenForALanguageThatNobodyUnderstands) {
    for (const bool comesFromTrash : {false, true}) {
        CaptureSessionResult recording = app.narrated();
        recording.completeness = SessionCompleteness::partial;
        Files::remove(*recording.audioPath);
        app.model->naming()->handleCompletedCapture(recording);
        EXPECT_TRUE(app.model->naming()->endReason().contains(u"narration is missing"_s));
        if (comesFromTrash) {
            app.model->naming()->abandon();
            waitUntil([&] { return !app.model->trash()->recoveryEntries().empty(); });
            app.model->trash()->restoreRecoveryEntry(app.model->trash()->recoveryEntries()[0].id);
            waitUntil([&] { return app.model->activity()->isAwaitingTaskName(); });
        }
        nameIt(u"Weekly report"_s);
        app.waitForRest();
        std::vector<QString> reasons = taskBundle().manifest.failureReasons;
        std::erase_if(reasons, std::not_fn(TranscriptionFailures::isOne));
        EXPECT_THAT(reasons,
                    testing::ElementsAre(TranscriptionFailures::reason(TranscriptionFailures::lostNarration())));
    }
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

TEST_F(AppModelTest, NothingTakesThePlaceOfAnEditedTaskButTheUser) {
    AppModel& model = *app.model;
    const auto isRefused = [&] {
        const bool isTold = model.notices()->isShown();
        model.notices()->dismiss();
        return isTold && !model.activity()->isTerminating() && !model.activity()->isPreparing();
    };
    model.activity()->set(&Activity::State::isEditing, true);
    EXPECT_FALSE(model.selection()->chooseOnly(QUuid::createUuid()));
    EXPECT_TRUE(isRefused());
    model.quit();
    EXPECT_TRUE(isRefused());
    model.recording()->startSession();
    EXPECT_TRUE(isRefused());

    model.naming()->handleCompletedCapture(app.recorded());
    nameIt(QStringLiteral("Recorded meanwhile"));
    app.waitForRest();
    ASSERT_EQ(tasks().size(), 1);
    EXPECT_FALSE(model.selection()->isShowingTask());
    EXPECT_FALSE(model.selection()->shouldShowPackagingPreview());

    model.activity()->set(&Activity::State::isEditing, false);
    EXPECT_TRUE(model.selection()->chooseOnly(tasks()[0].id));
}

TEST_F(AppModelTest, ANewTaskShowsItselfOnlyWhenTheUserDoesNotRecordAgain) {
    int shown = 0;
    QObject::connect(app.model->processing(), &CaptureProcessing::completed, [&] { ++shown; });
    for (const auto phase : {RecordingPhase::recording, RecordingPhase::idle}) {
        app.model->naming()->handleCompletedCapture(app.recorded());
        nameIt(u"Weekly"_s);
        waitUntil([this] { return app.model->selection()->shouldShowPackagingPreview(); });
        app.model->activity()->set(&Activity::State::recording, phase);
        app.waitForRest();
        EXPECT_EQ(shown, phase == RecordingPhase::idle ? 1 : 0);
        EXPECT_EQ(app.model->selection()->isShowingTask(), phase == RecordingPhase::idle);
    }
}

TEST_F(AppModelTest, AsksNobodyAboutAnEditedTaskWhenTheDesktopEnds) {
    app.model->activity()->set(&Activity::State::isEditing, true);
    Async<> ready = nextSignal(*app.model, &AppModel::readyToQuit);
    app.model->quitWithDesktop();
    runAsync(std::move(ready));
    EXPECT_FALSE(app.model->notices()->isShown());
}

TEST(AppModelStart, OpensTheLibraryAndTellsWhatIsBroken) {
    for (const auto* folder : {"Captures", "Recovery Trash"}) {
        const TemporaryFolder home;
        home.makeLink(QStringLiteral("Orvel Rududizir/%1").arg(QLatin1String(folder)), home.path("missing"));
        const TestApplication app(home);
        EXPECT_TRUE(app.model->notices()->isShown() || app.model->trash()->notices()->isShown()) << folder;
    }
}

TEST(AppModelStart, WorksWithEachFolderBehindALink) {
    const TemporaryFolder home;
    const QTemporaryDir memory(u"/dev/shm/XXXXXX"_s);  // another disk, to which nothing can be renamed
    QDir(memory.path()).mkpath(u"Captures"_s);
    home.makeLink("Orvel Rududizir/Captures", memory.filePath(u"Captures"_s));
    for (const QString& name :
         {u"Task Library"_s, u"Unsaved Changes"_s, u"Packaging Recovery"_s, u"Recovery Trash"_s, u"Temporary"_s}) {
        home.makeFolder(u"elsewhere/"_s + name);
        home.makeLink(u"Orvel Rududizir/"_s + name, home.path(u"elsewhere/../elsewhere//"_s + name + u'/'));
    }
    home.write("elsewhere/Temporary/not ours/file");
    TestApplication app(home);
    NamingFlow& naming = *app.model->naming();
    naming.handleCompletedCapture(app.recorded());
    naming.setNewTaskNameDraft(u"Weekly report"_s);
    naming.confirmNewTaskName();
    app.waitForRest();
    naming.handleCompletedCapture(app.recorded());
    naming.abandon();
    waitUntil([&] { return app.model->trash()->recoveryEntries().size() == 1; });
    app.waitForRest();
    const QUuid task = app.model->tasks().records().at(0).id;
    app.model->revisions()->unsavedChanges().keep(task, {.taskInstruction = u"typed"_s});

    app.restart();
    EXPECT_EQ(app.model->tasks().records().size(), 1);
    EXPECT_EQ(app.model->trash()->recoveryEntries().size(), 1);
    EXPECT_THAT(app.model->unfinishedRecordings()->pendingTranscriptions(), testing::IsEmpty());
    EXPECT_THAT(QDir(app.folders.captures()).entryList(QDir::AllDirs | QDir::NoDotAndDotDot), testing::IsEmpty());
    EXPECT_TRUE(runAsync(app.model->revisions()->unsavedChanges().find(task)));
    EXPECT_FALSE(app.model->notices()->isShown()) << app.model->notices()->message().toStdString();
    EXPECT_TRUE(Files::exists(home.path("elsewhere/Temporary/not ours/file")));
}

TEST(AppModelStart, TellsOfDamagedSettingsAfterEverythingElse) {
    const TemporaryFolder home;
    home.write("Orvel Rududizir/settings.json", "{\n  \"brivanta.taskLibrary.hasTasks.v1\": true,\n oops");
    TestApplication app(home);
    EXPECT_EQ(app.model->notices()->title(), u"Could Not Load Task Library");
    app.model->notices()->dismiss();
    waitUntil([&] { return app.model->notices()->title() == u"The Settings Were Damaged"; });
}

TEST_F(AppModelTest, TellsWhyARecordingEndedByItself) {
    CaptureSessionResult recording = app.recorded();
    const auto reasonFor = [&](CaptureStopReason reason) {
        recording.stopReason = reason;
        app.model->naming()->handleCompletedCapture(recording);
        return app.model->naming()->endReason();
    };
    EXPECT_EQ(reasonFor(CaptureStopReason::user), u"");
    recording.events.push_back(
        {.payload = {{u"reason"_s, KnownGaps::picturesNotSaved}, {u"detail"_s, u"The disk was full."_s}}});
    EXPECT_EQ(reasonFor(CaptureStopReason::user), u"The disk was full.");
    recording.events.back() = {.type = KnownGaps::noSound};
    EXPECT_THAT(reasonFor(CaptureStopReason::user).toStdString(), testing::HasSubstr("muted"));
    recording.events.pop_back();
    EXPECT_THAT(reasonFor(CaptureStopReason::durationLimit).toStdString(), testing::HasSubstr("time limit"));
    recording.failureReasons = {u"focus: A picture is missing."_s, u"microphone: It is gone: unplugged."_s};
    EXPECT_EQ(reasonFor(CaptureStopReason::coreCollectorFailure), u"The recording ended early: It is gone: unplugged.");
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

    app.waitForRest();
    app.model->trash()->restoreRecoveryEntry(app.model->trash()->recoveryEntries()[0].id);
    waitUntil([this] { return app.model->activity()->isAwaitingTaskName(); });
    EXPECT_EQ(app.model->naming()->newTaskNameDraft(), u"Draft");
    waitUntil([this] { return app.model->activity()->state().trash == TrashPhase::idle; });
    app.model->naming()->confirmNewTaskName();
    waitUntil([this] { return tasks().size() == 1; });
    app.waitForRest();
    EXPECT_THAT(sessions(), testing::IsEmpty());
}

TEST_F(AppModelTest, NothingFromTheTrashTakesThePlaceOfARecordingThatWaitsForItsName) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->abandon();
    const auto& entries = app.model->trash()->recoveryEntries();
    waitUntil([&] { return entries.size() == 1; });
    app.waitForRest();
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->setNewTaskNameDraft(u"Weekly report"_s);
    app.model->trash()->restoreRecoveryEntry(entries[0].id);
    EXPECT_EQ(app.model->trash()->notices()->title(), u"Cannot Restore Yet");
    app.waitForRest();
    EXPECT_EQ(app.model->naming()->newTaskNameDraft(), u"Weekly report");
}

TEST_F(AppModelTest, ATaskThatGetsItsNameLateCountsAsNamed) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    nameIt(u"Workflow"_s);
    app.waitForRest();
    VantleTaskRecord unnamed = tasks().at(0);
    unnamed.titleOrigin = VantleTaskTitleOrigin::automatic;
    app.model->tasks().folder().writeSidecar(unnamed);
    app.model->tasks().folder().persistIndex({unnamed});
    app.restart();
    ASSERT_EQ(tasks().at(0).titleOrigin, VantleTaskTitleOrigin::automatic);

    app.model->revisions()->renameTask(unnamed.id, u"Weekly report"_s);
    app.waitForRest();
    app.restart();
    EXPECT_EQ(tasks().at(0).title, u"Weekly report");
    EXPECT_EQ(tasks().at(0).titleOrigin, VantleTaskTitleOrigin::userProvided);
}

TEST_F(AppModelTest, ARestoredRecordingThatIsDiscardedAgainIsInTheTrashOnce) {
    const auto entries = [this] { return app.model->trash()->recoveryEntries(); };
    const auto discard = [&](const QString& draft) {
        app.model->naming()->setNewTaskNameDraft(draft);
        app.model->naming()->abandon();
        waitUntil([&] { return entries().size() == 1 && entries()[0].title == draft; });
        app.waitForRest();
    };
    app.model->naming()->handleCompletedCapture(app.recorded());
    discard(u"First"_s);
    for (const auto& [draft, quitsMeanwhile] : {std::pair(u"Second"_s, false), std::pair(u"Third"_s, true)}) {
        app.model->trash()->restoreRecoveryEntry(entries().at(0).id);
        waitUntil([this] { return app.model->activity()->isAwaitingTaskName(); });
        app.waitForRest();
        if (quitsMeanwhile) {
            app.quit();
            app.restart();
            const auto& pending = app.model->unfinishedRecordings()->pendingTranscriptions();
            app.model->naming()->resumePendingTranscription(pending.at(0).id);
        }
        discard(draft);
        // Also those that the trash does not show
        EXPECT_EQ(QDir(app.folders.recoveryTrash()).entryList(QDir::Dirs | QDir::NoDotAndDotDot).size(), 1);
    }
}

TEST_F(AppModelTest, ListingTheTrashHoldsUpNothing) {
    AppModel& model = *app.model;
    model.naming()->handleCompletedCapture(app.recorded());
    nameIt(QStringLiteral("Weekly"));
    app.waitForRest();
    AsyncScope work;
    const auto listIt = [&] {
        work.start(model.trash()->refreshRecoveryEntries());
        waitUntil([&] { return model.activity()->state().trash == TrashPhase::loading; });
    };
    const auto& entries = model.trash()->recoveryEntries();

    listIt();
    EXPECT_TRUE(model.activity()->canMutateTaskLibraryStructure()) << "or the user's controls would go out";
    model.library()->requestTaskDeletion(tasks().at(0).id);
    model.library()->deleteSelectedTasks();
    waitUntil([&] { return entries.size() == 1; });
    app.waitForRest();
    listIt();
    model.trash()->permanentlyDeleteRecoveryEntries({entries[0].id});
    waitUntil([&] { return entries.empty(); });
    waitUntil([&] { return model.activity()->state().trash == TrashPhase::idle; });
}

TEST_F(AppModelTest, RecordingAgainKeepsTheFirstAttemptInTheTrash) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->rerecord();
    waitUntil([this] { return app.model->activity()->isRecording(); });
    waitUntil([this] { return app.model->trash()->recoveryEntries().size() == 1; });
    app.model->recording()->toggleSession();
    waitUntil([this] { return app.model->activity()->isAwaitingTaskName(); });
}

TEST_F(AppModelTest, ADeletedTaskComesBackFromTheTrash) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    nameIt(QStringLiteral("Weekly report"));
    app.waitForRest();
    const VantleTaskRecord task = tasks().at(0);
    app.model->library()->requestTaskDeletion(task.id);
    EXPECT_EQ(app.model->library()->pendingDeletionCount(), 1);
    app.model->library()->deleteSelectedTasks();
    waitUntil([this] { return app.model->trash()->recoveryEntries().size() == 1; });
    EXPECT_THAT(tasks(), testing::IsEmpty());
    EXPECT_THAT(app.model->selection()->selectedTaskIDs(), testing::IsEmpty());

    app.waitForRest();
    app.model->trash()->restoreRecoveryEntry(app.model->trash()->recoveryEntries()[0].id);
    waitUntil([this] { return !tasks().empty(); });
    EXPECT_EQ(tasks()[0], task);
}

TEST_F(AppModelTest, ATaskKeepsItsPlaceAndItsChangesWhileItsFilesAreAwayAndUntilItIsDeletedForGood) {
    for (const QString& title : {u"Weekly report"_s, u"Monthly report"_s, u"Annual report"_s}) {
        app.model->naming()->handleCompletedCapture(app.recorded());
        nameIt(title);
        app.waitForRest();
    }
    const QUuid id = tasks().at(1).id;
    app.model->library()->toggleTaskPinned(id);
    const TaskLibraryLayout layout = app.model->tasks().layout();
    app.model->revisions()->unsavedChanges().keep(id, {.taskInstruction = u"typed"_s});
    const QString changes = app.model->revisions()->unsavedChanges().folder(id) + u"/changes.json"_s;

    const TaskLibraryFolder library = app.model->tasks().folder();
    const QStringList files{library.archivePath(id), library.sidecarPath(id)};
    for (const QString& file : files) Files::move(file, file + u".away"_s);
    app.restart();
    EXPECT_EQ(tasks().size(), 2);
    for (const QString& file : files) Files::move(file + u".away"_s, file);
    app.restart();
    EXPECT_EQ(app.model->tasks().layout(), layout);
    EXPECT_TRUE(Files::exists(changes));

    app.model->library()->requestTaskDeletion(id);
    app.model->selection()->selectOnly(tasks().at(1).id);  // the question has named the other one
    app.model->library()->deleteSelectedTasks();
    waitUntil([this] { return app.model->trash()->recoveryEntries().size() == 1; });
    app.waitForRest();
    EXPECT_FALSE(app.model->tasks().find(id));
    EXPECT_TRUE(Files::exists(changes)) << "it can be restored";
    app.model->trash()->permanentlyDeleteRecoveryEntries({app.model->trash()->recoveryEntries()[0].id});
    waitUntil([this] { return app.model->trash()->recoveryEntries().empty(); });
    EXPECT_FALSE(Files::exists(changes));
}

TEST_F(AppModelTest, AnInterruptedTranscriptionGoesOnWhenTheUserWants) {
    Promise<> hearsIt;
    app.speech.meanwhile = [&]() -> Async<> {
        hearsIt.resolve();
        co_await Promise<>().future();
    };
    app.model->naming()->handleCompletedCapture(app.narrated());
    nameIt(QStringLiteral("Weekly report"));
    runAsync(hearsIt.future());
    app.quit();
    app.restart();
    ASSERT_EQ(job().phase, Phase::paused);
    EXPECT_THAT(app.model->unfinishedRecordings()->pendingTranscriptions(), testing::IsEmpty());

    app.speech.meanwhile = {};
    resumeJob();
    ASSERT_EQ(tasks().size(), 1);
    EXPECT_EQ(narration(), app.speech.outcome.segments);
}

TEST_F(AppModelTest, ABetterTranscriptionGoesOnThoughThePoorerOneIsWhole) {
    CaptureSessionResult recording = app.narrated();
    recording.descriptor.localeIdentifier = u"en_US"_s;
    QFile::remove(*recording.audioPath);
    AudioFileWriter sound(*recording.audioPath, 16'000, 1);
    sound.write(std::vector<float>(16'000, 0.1F));
    sound.finish();
    sealAudioFile(*recording.audioPath);
    const auto poorer = AppleFileTranscriptionEngine::task(
        SessionTranscription(app.folders.captures(), app.speech).fileTranscriptionRequest(recording),
        *SystemSpeech::installedModel(u"en_US"_s), {});
    const qint64 durationMs = SealedAudioFileReader(*recording.audioPath).durationMs();
    auto heard = FileTranscriptionCheckpoint::begin(poorer.request, poorer.modelSHA256, {}, durationMs);
    heard.complete(FileTranscriptionChunk::plan(durationMs, {})[0], {{.utf8 = "Often a list"}});
    heard.save(poorer.request.checkpointPath);

    app.speech.meanwhile = []() -> Async<> {
        throw CancelledError();
        co_return;
    };
    app.model->naming()->handleCompletedCapture(recording);
    nameIt(QStringLiteral("Weekly report"));
    app.waitForRest();
    ASSERT_EQ(job().phase, Phase::paused);

    app.speech.meanwhile = {};
    resumeJob();
    EXPECT_EQ(narration(), app.speech.outcome.segments);
}

TEST_F(AppModelTest, QuittingNeverWaitsForATranscriptionThatHasNotBegun) {
    bool hasBegun = false;
    app.speech.meanwhile = [&]() -> Async<> {
        hasBegun = true;
        co_return;
    };
    app.model->naming()->handleCompletedCapture(app.narrated());
    nameIt(QStringLiteral("Weekly report"));
    quitAt(0.2);
    EXPECT_FALSE(hasBegun);
    app.restart();
    EXPECT_EQ(job().phase, Phase::paused);
}

TEST_F(AppModelTest, ARecordingWaitsUntilItsSpeechCanBeUnderstood) {
    app.speech.identifier = QStringLiteral("apple.speech-file");
    app.speech.failure = QStringLiteral("not this language");
    app.model->naming()->handleCompletedCapture(app.narrated());
    nameIt(QStringLiteral("Weekly report"));
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::waitingForResources);

    app.speech.identifier = QStringLiteral("whisper.cpp");
    app.speech.failure.reset();
    app.restart();
    app.waitForRest();
    EXPECT_EQ(tasks().size(), 1);
}

TEST_F(AppModelTest, ARecordingThatWaitsInVainCanGoOnWithoutItsSpeech) {
    app.speech.identifier = QStringLiteral("apple.speech-file");
    app.speech.failure = QStringLiteral("not this language");
    const CaptureSessionResult recording = app.narrated();
    Files::write(*recording.audioPath, wavFile(1000));
    app.model->naming()->handleCompletedCapture(recording);
    nameIt(QStringLiteral("Weekly report"));
    app.waitForRest();
    app.model->worker()->resumeBackgroundJobKeepingMaterials(job().id);
    EXPECT_EQ(job().phase, Phase::waitingForResources) << "as long as the download may come";

    app.model->worker()->noteResourceFailure(QStringLiteral("No network connection"));
    EXPECT_THAT(job().errorMessage->toStdString(), testing::HasSubstr("No network connection"));
    resumeJob();
    EXPECT_EQ(job().phase, Phase::waitingForResources);
    EXPECT_FALSE(job().errorMessage) << "it was tried again";
    app.model->worker()->noteResourceFailure(QStringLiteral("No network connection"));
    app.model->worker()->resumeBackgroundJobKeepingMaterials(job().id);
    app.waitForRest();
    ASSERT_EQ(tasks().size(), 1);
    const VantleBundleInspection bundle = taskBundle();
    EXPECT_THAT(bundle.manifest.failureReasons, testing::Contains(testing::Truly(TranscriptionFailures::isOne)));
    EXPECT_THAT(bundle.taskMarkdown->toStdString(), testing::HasSubstr("was recorded, but not transcribed"));
}

TEST_F(AppModelTest, ARecordingWaitsUntilARevisionIsSavedAndTheTrashHasChanged) {
    Activity& activity = *app.model->activity();
    activity.set(&Activity::State::isSavingRevision, true);
    app.model->naming()->handleCompletedCapture(app.recorded());
    nameIt(QStringLiteral("Weekly"));
    waitUntil([&] { return activity.state().hasActiveJobs; });
    activity.set(&Activity::State::trash, TrashPhase::changing);  // wakes whoever waits for a change
    QCoreApplication::processEvents();
    EXPECT_EQ(job().phase, Phase::queued);
    activity.set(&Activity::State::isSavingRevision, false);
    QCoreApplication::processEvents();
    EXPECT_EQ(job().phase, Phase::queued);
    EXPECT_FALSE(activity.isBackgroundWorking());
    EXPECT_NE(app.model->updateService()->safetyMessage(), u"") << "an update waits, too";
    activity.set(&Activity::State::trash, TrashPhase::idle);
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::completed);
    EXPECT_EQ(app.model->updateService()->safetyMessage(), u"");
}

TEST_F(AppModelTest, QuittingWaitsForABundleInTheMaking) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    nameIt(QStringLiteral("Weekly report"));
    quitAt(0.45);
    EXPECT_FALSE(app.model->activity()->isPackaging());
    app.restart();
    resumeJob();
    EXPECT_EQ(tasks().size(), 1);
    EXPECT_THAT(sessions(), testing::IsEmpty());
}

TEST_F(AppModelTest, AFullDiskStopsTheJobsOnlyUntilThereIsRoomAgain) {
    Activity& activity = *app.model->activity();
    activity.set(&Activity::State::isSavingRevision, true);  // so that both wait
    for (const std::size_t count : {1, 2}) {
        app.model->naming()->handleCompletedCapture(app.recorded());
        nameIt(QStringLiteral("Weekly report"));
        waitUntil([&] { return app.model->jobs()->all().size() == count; });
    }
    withFilesLimitedTo(0, [&] {
        activity.set(&Activity::State::isSavingRevision, false);
        waitUntil([this] { return app.model->notices()->isShown(); });
        waitUntil([&] { return activity.canMutateTaskLibraryStructure(); });  // or the user could not make room
    });
    app.waitForRest();
    EXPECT_THAT(tasks(), testing::IsEmpty());

    const std::vector<BackgroundWorkJob> jobs = app.model->jobs()->all();
    activity.set(&Activity::State::trash, TrashPhase::changing);
    app.model->worker()->resumeBackgroundJob(jobs[0].id);
    EXPECT_EQ(job().phase, Phase::paused) << "its recording may be on the way to the trash";
    activity.set(&Activity::State::trash, TrashPhase::idle);
    for (const BackgroundWorkJob& paused : jobs) {
        EXPECT_EQ(paused.phase, Phase::paused);
        app.model->worker()->resumeBackgroundJob(paused.id);
    }
    app.waitForRest();
    EXPECT_EQ(tasks().size(), 2);
}

TEST_F(AppModelTest, AJobWhoseTaskExistsIsDoneAlsoWhenAFullDiskKeepsThatFromBeingNoted) {
    std::size_t count = 0;
    for (const bool isThereRoomSoon : {true, false}) {
        app.model->naming()->handleCompletedCapture(app.recorded());
        withFilesLimitedTo(RLIM_INFINITY, [&] {
            QObject context;
            QObject::connect(&app.model->tasks(), &TaskLibraryStore::recordsChanged, &context, [&] { limitFiles(0); });
            if (isThereRoomSoon) makeRoomAtEnd(&context);
            nameIt(u"Weekly report"_s);
            waitUntil([&] { return app.model->jobs()->all().size() > count && app.isAtRest(); });
        });
        ASSERT_EQ(tasks().size(), ++count);
        EXPECT_EQ(app.model->jobs()->all().back().phase, Phase::completed);
        EXPECT_EQ(app.model->notices()->isShown(), !isThereRoomSoon);
        app.restart();
        app.waitForRest();
        EXPECT_EQ(app.model->jobs()->all().back().phase, Phase::completed);
        EXPECT_THAT(sessions(), testing::IsEmpty());
    }
}

TEST_F(AppModelTest, ATranscriptionThatRestsOnAFullDiskHasNotFailed) {
    app.speech.meanwhile = []() -> Async<> {
        limitFiles(0);
        throw Error(u"The engine has stopped."_s);
        co_return;
    };
    app.model->naming()->handleCompletedCapture(app.narrated());
    withFilesLimitedTo(RLIM_INFINITY, [this] {
        QObject context;
        makeRoomAtEnd(&context);
        nameIt(u"Weekly report"_s);
        waitUntil([this] { return !app.model->jobs()->all().empty() && app.isAtRest(); });
    });
    EXPECT_EQ(job().phase, Phase::paused);
    app.speech.meanwhile = {};
    resumeJob();
    EXPECT_EQ(tasks().size(), 1);
}

TEST_F(AppModelTest, ANarrationThatAFullDiskHasCutOffIsMendedOnceThereIsRoom) {
    const CaptureSessionResult recording = app.narrated();
    const QString sound = QDir(home.path()).relativeFilePath(*recording.audioPath);
    Files::remove(*recording.audioPath);
    AudioFileWriter(*recording.audioPath, 16'000, 1).write(std::vector<float>(30 * 16'000, 0.1F));
    home.write(sound, home.read(sound).chopped(100));
    bool isInPieces = true;
    app.speech.meanwhile = [&]() -> Async<> {
        isInPieces = home.read(sound).contains("moof");
        co_return;
    };
    app.model->naming()->handleCompletedCapture(recording);
    withFilesLimitedTo(10'000, [this] {
        nameIt(QStringLiteral("Weekly report"));
        waitUntil([this] { return !app.model->jobs()->all().empty() && job().phase == Phase::paused; });
    });
    app.waitForRest();

    resumeJob();
    EXPECT_FALSE(isInPieces);
    EXPECT_EQ(tasks().size(), 1);
}

TEST_F(AppModelTest, ABundleThatCouldNotBeBuiltCanBeTriedAgainForSevenDays) {
    const auto fail = [this] {
        app.model->naming()->handleCompletedCapture(app.recorded());
        withFilesLimitedTo(5000, [this] {
            nameIt(QStringLiteral("Weekly report"));
            app.waitForRest();
        });
        app.restart();
    };
    fail();
    ASSERT_EQ(job().phase, Phase::failed);
    EXPECT_THAT(job().errorMessage->toStdString(), testing::HasSubstr("Recoverable material remains at"));
    EXPECT_GT(app.model->unfinishedRecordings()->keptUntil(job().id), SystemClock().now() + std::chrono::days(6));
    app.model->unfinishedRecordings()->showBackgroundJob(job().id);
    waitUntil(
        [this] { return app.model->selection()->shouldShowPackagingPreview() || app.model->notices()->isShown(); });
    EXPECT_FALSE(app.model->notices()->isShown());
    resumeJob();
    EXPECT_EQ(tasks().size(), 1);
    app.model->library()->requestTaskDeletion(tasks().at(0).id);
    app.model->library()->deleteSelectedTasks();
    app.waitForRest();

    fail();
    const BackgroundWorkJob failed = app.model->jobs()->all().at(1);
    const QString folder = app.folders.packagingRecovery() + u'/' + uuidText(failed.id);
    Files::setModificationDate(folder, SystemClock().now() - std::chrono::days(8));
    app.restart();
    EXPECT_TRUE(Files::exists(folder)) << "the clock may be wrong";
    app.settings().set(RetentionClock::believedKey, qint64(secondsSince1970(SystemClock().now())));
    withFilesLimitedTo(0, [this] { app.restart(); });
    EXPECT_EQ(app.model->notices()->title(), u"") << "nothing is wrong, and the job goes at the next start";
    app.restart();
    EXPECT_FALSE(app.model->jobs()->find(failed.id));
    EXPECT_FALSE(Files::exists(folder));
    EXPECT_THAT(sessions(), testing::IsEmpty());
}

TEST_F(AppModelTest, ARecordingWaitsWhenAFullDiskKeepsItFromBecomingATask) {
    AppModel& model = *app.model;
    model.naming()->handleCompletedCapture(app.recorded());
    withFilesLimitedTo(0, [&] {
        nameIt(u"Weekly report"_s);
        waitUntil([&] { return model.notices()->wayOut() == u"Continue Later"; });
        EXPECT_TRUE(model.activity()->isAwaitingTaskName());
        model.notices()->takeWayOut();
        waitUntil([&] { return !model.naming()->isBusy(); });
        EXPECT_TRUE(model.activity()->canMutateTaskLibraryStructure()) << "so that the user can make room";
    });
    const auto& pending = model.unfinishedRecordings()->pendingTranscriptions();
    ASSERT_EQ(pending.size(), 1);
    EXPECT_EQ(pending[0].title, u"Weekly report");
    model.naming()->resumePendingTranscription(pending[0].id);
    model.naming()->confirmNewTaskName();
    app.waitForRest();
    EXPECT_EQ(tasks().size(), 1);
    EXPECT_THAT(pending, testing::IsEmpty());
}

TEST_F(AppModelTest, WhatTheTrashHasNoRoomForCanBeDeletedForGood) {
    AppModel& model = *app.model;
    model.naming()->handleCompletedCapture(app.recorded());
    nameIt(u"Weekly report"_s);
    app.waitForRest();
    const QString zip = *model.tasks().zipPath(tasks().at(0).id);
    const QString away = home.path(u"away");
    ASSERT_TRUE(QFile::rename(zip, away));
    model.library()->requestTaskDeletion(tasks().at(0).id);
    model.library()->deleteSelectedTasks();
    waitUntil([&] { return model.notices()->isShown(); });
    EXPECT_EQ(model.notices()->wayOut(), QString()) << "more room would not help";
    model.notices()->dismiss();
    ASSERT_TRUE(QFile::rename(away, zip));
    app.waitForRest();

    model.naming()->handleCompletedCapture(app.recorded());
    withFilesLimitedTo(0, [&] {
        model.naming()->abandon();
        waitUntil([&] { return model.naming()->notices()->wayOut() == u"Delete Permanently"; });
        EXPECT_EQ(sessions().size(), 1);
        model.naming()->notices()->takeWayOut();
        waitUntil([&] { return !model.activity()->isAwaitingTaskName(); });
        app.waitForRest();
        EXPECT_THAT(sessions(), testing::IsEmpty());

        model.library()->requestTaskDeletion(tasks().at(0).id);
        const QString asked = model.library()->pendingDeletionTitles().at(0);
        model.library()->deleteSelectedTasks();
        waitUntil([&] { return model.notices()->wayOut() == u"Delete Permanently"; });
        EXPECT_TRUE(model.notices()->message().contains(asked)) << "with the version: others may have the same title";
        ASSERT_EQ(tasks().size(), 1);
        app.waitForRest();
        model.notices()->takeWayOut();
        waitUntil([&] { return tasks().empty(); });
        app.waitForRest();
        EXPECT_FALSE(Files::exists(zip));
    });
    app.restart();
    EXPECT_THAT(tasks(), testing::IsEmpty());
    EXPECT_THAT(app.model->trash()->recoveryEntries(), testing::IsEmpty());
}

TEST_F(AppModelTest, QuitsAfterTheUpdateThatIsBeingInstalled) {
    AppModel& model = *app.model;
    int quits = 0;
    QObject::connect(&model, &AppModel::readyToQuit, &model, [&] { ++quits; });
    {
        const QSignalBlocker noneIsInstalled(model.updateService());
        model.activity()->set(&Activity::State::isInstallingUpdate, true);
        model.quit();
        EXPECT_EQ(model.notices()->title(), u"An Update Is Being Installed");
        EXPECT_FALSE(model.activity()->isTerminating());
        model.activity()->set(&Activity::State::isInstallingUpdate, false);
    }
    Q_EMIT model.updateService()->installed();
    waitUntil([&] { return quits == 1; });
}

TEST_F(AppModelTest, OneCanQuitWithAFullDisk) {
    const CaptureSessionResult recording = app.recorded();
    runAsync(app.model->unfinishedRecordings()->saveRunning(recording));
    withFilesLimitedTo(0, [&] {
        app.model->naming()->handleCompletedCapture(recording);
        app.model->quit();
        waitUntil([this] { return app.model->notices()->wayOut() == u"Quit Anyway"; });
        EXPECT_FALSE(app.model->activity()->isTerminating());
        Async<> ready = nextSignal(*app.model, &AppModel::readyToQuit);
        app.model->notices()->takeWayOut();
        runAsync(std::move(ready));
    });
    app.restart();
    EXPECT_EQ(app.model->unfinishedRecordings()->pendingTranscriptions().size(), 1);
}

TEST_F(AppModelTest, ATaskIsNewsOnlyWhileItIsInTheLibrary) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    nameIt(u"Weekly report"_s);
    app.waitForRest();
    const QUuid task = tasks().at(0).id;
    EXPECT_THAT(app.model->jobs()->unreadResults(), testing::ElementsAre(task));
    app.model->library()->requestTaskDeletion(task);
    app.model->library()->deleteSelectedTasks();
    app.waitForRest();
    EXPECT_THAT(app.model->jobs()->unreadResults(), testing::IsEmpty());
}

TEST_F(AppModelTest, AJobIsForgottenOnceItsTaskWasSeen) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    nameIt(u"Weekly report"_s);
    app.waitForRest();
    runAsync(app.model->trash()->refreshRecoveryEntries());
    EXPECT_EQ(app.model->jobs()->all().size(), 1);
    app.model->jobs()->markBackgroundResultDisplayed(tasks().at(0).id);
    withFilesLimitedTo(0, [this] { runAsync(app.model->trash()->refreshRecoveryEntries()); });
    EXPECT_FALSE(app.model->trash()->notices()->isShown()) << "the trash is fine, and where one can make room";
    runAsync(app.model->trash()->refreshRecoveryEntries());
    EXPECT_THAT(app.model->jobs()->all(), testing::IsEmpty());
    app.restart();
    EXPECT_EQ(tasks().size(), 1);
    EXPECT_THAT(app.model->unfinishedRecordings()->pendingTranscriptions(), testing::IsEmpty());
}

TEST_F(AppModelTest, AFailureThatNobodyAwaitsReachesTheUser) {
    app.model->notices()->tellUnawaitedFailures();
    const auto restore = qScopeGuard([] { installErrorReporter({}); });
    AsyncScope work;
    work.start([]() -> Async<> {
        co_await inBackground([](std::stop_token) {});
        throw Error(u"The pen is dry."_s);
    });
    waitUntil([this] { return app.model->notices()->message() == u"The pen is dry."; });
}

TEST_F(AppModelTest, NothingIsLeftOfARecordingThatHadOnlyBegun) {
    Files::remove(app.recorded().assets.at(0).sourcePath);
    ASSERT_EQ(sessions().size(), 1);
    app.restart();
    EXPECT_THAT(sessions(), testing::IsEmpty());
}

TEST_F(AppModelTest, ABuiltBundleIsUsedAlsoWhenTheDataFolderHasMoved) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    nameIt(QStringLiteral("Weekly report"));
    quitAt(0.45);
    ASSERT_TRUE(job().inputArtifact);
    BackgroundWorkJob moved = job();
    moved.inputArtifact->zipPath = QStringLiteral("/home/before/") + Paths::fileName(moved.inputArtifact->zipPath);
    app.model->jobs()->saveBackgroundJob(moved);
    app.restart();
    EXPECT_THAT(tasks(), testing::IsEmpty());
    resumeJob();
    ASSERT_EQ(tasks().size(), 1) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_EQ(tasks()[0].id, moved.inputArtifact->bundleID);
}

TEST_F(AppModelTest, ADamagedBundleIsBuiltAgainFromItsRecording) {
    app.model->naming()->handleCompletedCapture(app.narrated());
    nameIt(QStringLiteral("Weekly report"));
    quitAt(0.45);
    ASSERT_TRUE(job().inputArtifact);
    Files::write(job().inputArtifact->zipPath, "half a bundle");
    app.restart();
    EXPECT_THAT(tasks(), testing::IsEmpty());
    resumeJob();
    ASSERT_EQ(tasks().size(), 1) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_EQ(narration(), app.speech.outcome.segments);
}

TEST_F(AppModelTest, ADamagedListOfJobsIsSetAsideAndItsRecordingsWaitAgain) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    withFilesLimitedTo(5000, [this] {
        nameIt(QStringLiteral("Weekly report"));
        app.waitForRest();
    });
    Files::write(app.folders.captures() + u"/.background-jobs/jobs-v1.json"_s, "[{}]");
    app.restart();
    EXPECT_EQ(app.model->notices()->title(), u"Background Jobs Were Damaged; Materials Preserved");
    const auto& pending = app.model->unfinishedRecordings()->pendingTranscriptions();
    ASSERT_EQ(pending.size(), 1);
    app.model->naming()->resumePendingTranscription(pending[0].id);
    app.model->naming()->confirmNewTaskName();
    app.waitForRest();
    EXPECT_EQ(tasks().size(), 1);
}

TEST_F(AppModelTest, JobsAreThereWhenTheDiskIsFullOrTheTrashCantBeRead) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    nameIt(QStringLiteral("Weekly report"));
    app.waitForRest();
    BackgroundWorkJob interrupted = job();
    interrupted.phase = Phase::saving;
    interrupted.committedResultID.reset();
    app.model->jobs()->saveBackgroundJob(interrupted);
    withFilesLimitedTo(0, [this] { app.restart(); });
    EXPECT_EQ(app.model->jobs()->all().size(), 1);

    home.write(u"Orvel Rududizir/Recovery Trash"_s);
    app.restart();
    EXPECT_EQ(app.model->jobs()->all().size(), 1);
}

TEST_F(AppModelTest, AnInterruptedJobIsNotDoneWhenItsTaskHasAnotherContent) {
    const CaptureSessionResult recording = app.recorded();
    app.model->naming()->handleCompletedCapture(recording);
    nameIt(u"Weekly report"_s);
    app.waitForRest();
    BackgroundWorkJob interrupted = job();
    interrupted.phase = Phase::saving;
    app.model->jobs()->saveBackgroundJob(interrupted);
    app.recorded(recording.descriptor.id);
    const QString zip = *app.model->tasks().zipPath(tasks().at(0).id);
    Files::remove(zip);
    Files::write(zip, "half a bundle");
    app.restart();
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::failed);
    EXPECT_TRUE(Files::exists(app.folders.packagingRecovery() + u'/' + uuidText(recording.descriptor.id)));
}

TEST_F(AppModelTest, QuittingKeepsARecordingThatJustComesBackFromTheTrash) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->abandon();
    waitUntil([this] { return app.model->trash()->recoveryEntries().size() == 1; });
    app.waitForRest();
    app.model->trash()->restoreRecoveryEntry(app.model->trash()->recoveryEntries()[0].id);
    app.quit();
    app.restart();
    EXPECT_EQ(app.model->unfinishedRecordings()->pendingTranscriptions().size(), 1);
    EXPECT_THAT(app.model->trash()->recoveryEntries(), testing::IsEmpty());  // or it would be there twice
}

TEST_F(AppModelTest, QuittingTakesNothingBackThatTheUserHasDecided) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->abandon();
    app.quit();
    app.restart();
    EXPECT_THAT(app.model->unfinishedRecordings()->pendingTranscriptions(), testing::IsEmpty());
    runAsync(app.model->trash()->refreshRecoveryEntries());
    EXPECT_EQ(app.model->trash()->recoveryEntries().size(), 1);
}

TEST_F(AppModelTest, ARestoredRecordingBecomesATaskAlsoWhenItWasOneBefore) {
    const auto restore = [this](RecoveryEntryKind kind) {
        const auto& entries = app.model->trash()->recoveryEntries();
        waitUntil([&] { return std::ranges::find(entries, kind, &RecoveryEntrySummary::kind) != entries.end(); });
        app.waitForRest();
        app.model->trash()->restoreRecoveryEntry(std::ranges::find(entries, kind, &RecoveryEntrySummary::kind)->id);
        waitUntil([this] { return app.model->activity()->isAwaitingTaskName(); });
        app.waitForRest();
    };
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->abandon();
    waitUntil([this] { return app.model->trash()->recoveryEntries().size() == 1; });
    const QString entry = app.folders.recoveryTrash() + u'/' + uuidText(app.model->trash()->recoveryEntries()[0].id);
    const QString kept = home.path("kept");
    Files::copyFolder(entry, kept);
    restore(RecoveryEntryKind::discardedRecording);
    nameIt(QStringLiteral("Weekly report"));
    app.waitForRest();
    Files::move(kept, entry);  // as if the work bundle had not everything
    app.model->library()->requestTaskDeletion(tasks().at(0).id);
    app.model->library()->deleteSelectedTasks();
    waitUntil([this] { return tasks().empty(); });

    restore(RecoveryEntryKind::discardedRecording);
    nameIt(QStringLiteral("Monthly report"));
    app.waitForRest();
    ASSERT_EQ(tasks().size(), 1);
    EXPECT_EQ(tasks()[0].title, u"Monthly report");
}

TEST_F(AppModelTest, ALibraryWhoseDiskIsMissingLosesNothing) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    nameIt(u"Weekly report"_s);
    app.waitForRest();
    const VantleTaskRecord task = tasks().at(0);
    const auto typed = [&] {
        return runAsync(app.model->revisions()->unsavedChanges().find(task.id)).value_or(UnsavedWork()).taskInstruction;
    };
    app.model->revisions()->unsavedChanges().keep(task.id, {.taskInstruction = u"typed"_s});

    const QString library = app.folders.taskLibrary();
    const QString disk = home.path("disk");
    Files::move(library, disk);
    Files::createFolder(library);  // where the disk belongs
    for (int start = 0; start < 2; ++start) {
        app.restart();
        EXPECT_EQ(app.model->notices()->title(), u"Could Not Load Task Library");
        EXPECT_EQ(app.model->notices()->wayOut(), u"Begin a New Library");
        EXPECT_EQ(typed(), u"typed");
    }
    app.model->naming()->handleCompletedCapture(app.recorded());
    nameIt(u"Monthly report"_s);
    waitUntil([this] { return app.model->jobs()->failedRecordings().size() == 1; });
    EXPECT_TRUE(QDir(library).isEmpty()) << "nobody would see it when the disk is back";

    QDir().rmdir(library);
    Files::move(disk, library);
    app.waitForRest();
    app.model->worker()->resumeBackgroundJob(*app.model->jobs()->failedRecordings().begin());
    app.waitForRest();
    EXPECT_EQ(tasks().size(), 2) << "without another start";
    app.restart();
    EXPECT_EQ(tasks().size(), 2);
    EXPECT_EQ(typed(), u"typed");

    const QString zip = library + u'/' + task.zipFileName;
    Files::move(zip, zip + u".synchronising"_s);
    app.restart();
    EXPECT_EQ(tasks().size(), 1);
    Files::move(zip + u".synchronising"_s, zip);
    app.restart();
    EXPECT_EQ(typed(), u"typed") << "another program had moved the task only for a while";

    Files::removeFolder(library, app.folders.data());
    app.restart();
    EXPECT_THAT(tasks(), testing::IsEmpty());
    app.model->notices()->takeWayOut();
    EXPECT_FALSE(app.model->notices()->isShown());
    app.restart();
    EXPECT_FALSE(app.model->notices()->isShown());
}

}  // namespace
