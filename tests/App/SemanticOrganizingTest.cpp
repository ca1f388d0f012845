#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Support/ModelProvider.h"
#include "Support/TestApplication.h"
#include "Support/WavFile.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Phase = BackgroundWorkJob::Phase;
using testing::SizeIs;

namespace {

class SemanticOrganizingTest : public testing::Test {
  protected:
    static void SetUpTestSuite() { provider_ = std::make_unique<ModelProvider>(); }
    static void TearDownTestSuite() { provider_.reset(); }

    SemanticOrganizingTest() {
        provider().choose(app.settings(), app.apiKeys);
        requestsBefore_ = provider().requests().size();
    }

    static ModelProvider& provider() { return *provider_; }
    std::size_t requests() const { return provider().requests().size() - requestsBefore_; }

    void record(const QString& name = u"Lists"_s) {
        app.model->naming()->handleCompletedCapture(app.narrated());
        app.model->naming()->setNewTaskNameDraft(name);
        app.model->naming()->confirmNewTaskName();
    }
    void consent(bool isSharing = true, std::source_location caller = std::source_location::current()) const {
        waitUntil([this] { return app.model->aiDataSharingConsent()->isAsking(); }, caller);
        app.model->aiDataSharingConsent()->answer(isSharing);
    }
    const std::vector<VantleTaskRecord>& tasks() const { return app.model->tasks().records(); }
    /// The only job, or the last one.
    const BackgroundWorkJob& job() const { return app.model->jobs()->all().back(); }
    /// Of the first task in the list
    VantleBundleInspection bundle() const {
        return VantleBundleInspector(app.folders.temporary()).inspect(*app.model->tasks().zipPath(tasks().at(0).id));
    }
    QStringList jobFiles() const {
        return QDir(app.folders.captures() + u"/.background-jobs"_s).entryList(QDir::Files | QDir::Hidden);
    }

    const TemporaryFolder home;
    TestApplication app{home};

  private:
    static inline std::unique_ptr<ModelProvider> provider_;
    std::size_t requestsBefore_ = 0;
};

}  // namespace

TEST_F(SemanticOrganizingTest, ANewRecordingIsOrganisedAfterTheUsersConsent) {
    provider().organize(u"Look through the list"_s);
    record();
    waitUntil([this] { return app.model->aiDataSharingConsent()->isAsking(); });
    EXPECT_EQ(requests(), 0);
    consent();
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::completed) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_EQ(requests(), 1);
    EXPECT_TRUE(provider().requests().back().contains("Open the list"));
    EXPECT_TRUE(bundle().taskMarkdown->contains(u"Look through the list"));
    runAsync(app.model->trash()->refreshRecoveryEntries());
    EXPECT_EQ(jobFiles(), QStringList{u"jobs-v1.json"_s});
}

TEST_F(SemanticOrganizingTest, WithoutConsentNothingIsSentAndNothingFails) {
    record();
    consent(false);
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::completed);
    EXPECT_EQ(requests(), 0);
    EXPECT_FALSE(bundle().taskDocument->semanticBaseline);

    // Who asks for it by hand is asked again, and then it is a failure.
    app.model->organizing()->organizeTaskWithAI(tasks()[0].id);
    consent(false);
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::failed);
    EXPECT_NE(app.model->organizing()->failure(), u"");
    EXPECT_EQ(requests(), 0);

    // So is who takes that job up again.
    provider().organize(u"Look through the list"_s);
    app.model->worker()->resumeBackgroundJob(job().id);
    consent();
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::completed) << job().errorMessage.value_or(QString()).toStdString();
}

TEST_F(SemanticOrganizingTest, WithoutWordsNothingIsSentAndNoFailedJobStays) {
    app.apiKeys.wasAsked = false;
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->setNewTaskNameDraft(u"Lists"_s);
    app.model->naming()->confirmNewTaskName();
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::completed) << job().errorMessage.value_or(QString()).toStdString();

    app.model->organizing()->organizeTaskWithAI(tasks().at(0).id);
    app.waitForRest();
    EXPECT_THAT(app.model->jobs()->all(), SizeIs(1));
    EXPECT_TRUE(app.model->notices()->isShown());
    EXPECT_EQ(requests(), 0);
    EXPECT_FALSE(app.apiKeys.wasAsked) << "its password would be asked for in vain";
}

TEST_F(SemanticOrganizingTest, NothingElseWaitsWhileTheDesktopAsksForTheKeyringsPassword) {
    int questionCount = 0;
    Promise<> password;
    app.apiKeys.whileReading = [&]() -> Async<> {
        if (++questionCount <= 2) co_await password.future();
    };
    const auto waitUntilWaiting = [&](std::ptrdiff_t count) {
        waitUntil([&] { return std::ranges::count_if(app.model->jobs()->all(), waitsForKeyring) == count; });
        app.waitForRest();
    };
    record(u"First"_s);
    waitUntilWaiting(1);
    EXPECT_TRUE(app.model->activity()->canDeliverTasks());
    EXPECT_TRUE(app.model->selection()->isShowingPackagingPreview(job().id)) << "its page says what it waits for";
    EXPECT_TRUE(job().errorMessage->contains(u"password"));
    record(u"Second"_s);
    waitUntilWaiting(2);
    EXPECT_EQ(questionCount, 1);

    app.apiKeys.isAvailable = false;
    password.resolve();
    waitUntil([&] { return tasks().size() == 2; });
    app.waitForRest();
    EXPECT_EQ(questionCount, 1) << "who refuses is not asked again for each recording";
    EXPECT_FALSE(bundle().taskDocument->semanticBaseline);
    EXPECT_EQ(std::ranges::count(app.model->jobs()->all(), Phase::completed, &BackgroundWorkJob::phase), 2)
        << "going on without AI was the user's choice";

    // It can be organised later. That also waits, and goes on after a restart.
    app.apiKeys.isAvailable = true;
    password = {};
    const QUuid old = tasks()[0].id;
    app.model->organizing()->organizeTaskWithAI(old);
    waitUntilWaiting(1);
    app.model->organizing()->organizeTaskWithAI(old);
    waitUntilWaiting(1);
    EXPECT_EQ(std::ranges::count(app.model->jobs()->all(), old, &BackgroundWorkJob::sourceTaskID), 1);
    EXPECT_EQ(questionCount, 2);
    app.quit();
    provider().organize(u"Look through the list"_s);
    app.restart();
    consent();
    app.waitForRest();
    ASSERT_THAT(tasks(), SizeIs(3)) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_TRUE(bundle().taskDocument->semanticBaseline);
    EXPECT_EQ(job().phase, Phase::completed) << job().errorMessage.value_or(QString()).toStdString();
}

TEST_F(SemanticOrganizingTest, ARejectedAnswerLeavesTheTaskAndCanBeAskedForAgain) {
    provider().organize(u"Look through the list"_s, u"E99"_s);
    record();
    consent();
    app.waitForRest();
    ASSERT_THAT(tasks(), SizeIs(1));
    EXPECT_FALSE(bundle().taskDocument->semanticBaseline);
    EXPECT_EQ(job().phase, Phase::failed);
    EXPECT_EQ(job().errorCategory, u"semantic-safety-validation");
    EXPECT_TRUE(app.model->organizing()->failure().endsWith(u"\nunknownEvidenceReference"));

    const QUuid old = tasks()[0].id;
    provider().organize(u"Look through the list"_s);
    app.model->organizing()->organizeTaskWithAI(old);
    EXPECT_TRUE(app.model->organizing()->isOrganizing());
    app.waitForRest();
    ASSERT_THAT(tasks(), SizeIs(2)) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_EQ(tasks()[0].parentTaskID, old);
    EXPECT_EQ(app.model->selection()->selectedTaskID(), tasks()[0].id);
    EXPECT_EQ(app.model->organizing()->failure(), u"");
    EXPECT_THAT(app.model->jobs()->all(), SizeIs(1)) << "or the first attempt would still be told as failed";
    EXPECT_TRUE(bundle().taskDocument->semanticBaseline);
    app.model->selection()->selectOnly(old);
    const QUuid organized = tasks()[0].id;
    EXPECT_EQ(app.model->organizing()->newAIResult(), organized);

    // A later attempt that fails does not hide it.
    provider().organize(u"Look through the list"_s, u"E99"_s);
    app.model->organizing()->organizeTaskWithAI(old);
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::failed);
    EXPECT_NE(app.model->organizing()->failure(), u"");
    EXPECT_EQ(app.model->organizing()->newAIResult(), organized);
    app.model->jobs()->markBackgroundResultDisplayed(organized);
    EXPECT_FALSE(app.model->organizing()->hasNewAIResult()) << "not only once the job is forgotten";
}

TEST_F(SemanticOrganizingTest, TheUsersOwnWordsStayInTheOldVersionAndAreNotSent) {
    record();
    consent(false);
    app.waitForRest();
    VantleBundleDraft draft(std::make_shared<const VantleBundleInspection>(bundle()));
    draft.setUserTaskInstruction(u"My own words"_s);
    draft.setUserWorkflow(u"My own steps"_s);
    const QString note =
        draft.importSupplement(VantleBundleSupplementKind::audio, home.write(u"note.wav", wavFile(1000)), Date());
    draft.setTranscript(note, SpokenText{.words = u"Leave out the trains"_s});
    const QUuid written = runAsync(app.model->revisions()->saveTaskRevision(draft, tasks()[0].id)).id;

    provider().organize(u"Look through the list"_s);
    app.model->selection()->selectOnly(written);
    app.model->organizing()->organizeTaskWithAI(written);
    app.model->activity()->set(&Activity::State::isEditing, true);
    consent();
    app.waitForRest();
    EXPECT_EQ(app.model->selection()->selectedTaskID(), written) << "or the user would lose the page";
    ASSERT_EQ(tasks()[0].parentTaskID, written) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_FALSE(provider().requests().back().contains("My own"));
    EXPECT_TRUE(provider().requests().back().contains("Leave out the trains")) << "it belongs to the narration";
    EXPECT_TRUE(bundle().taskMarkdown->contains(u"Leave out the trains"));
    EXPECT_TRUE(bundle().taskMarkdown->contains(u"Look through the list"));
    EXPECT_EQ(bundle().taskDocument->observedWorkflow(), draft.source().taskDocument->workflow);
    const auto old = VantleBundleInspector(app.folders.temporary()).inspect(*app.model->tasks().zipPath(written));
    EXPECT_TRUE(old.taskMarkdown->contains(u"My own words"));
}

TEST_F(SemanticOrganizingTest, NothingIsMadeOfATaskThatAnotherProgramHasChangedMeanwhile) {
    provider().organize(u"Look through the list"_s);
    record();
    consent(false);
    app.waitForRest();
    app.model->organizing()->organizeTaskWithAI(tasks().at(0).id);
    waitUntil([this] { return app.model->aiDataSharingConsent()->isAsking(); });
    QFile zip(*app.model->tasks().zipPath(tasks()[0].id));
    ASSERT_TRUE(zip.open(QFile::Append) && zip.write("more"));
    zip.close();
    consent();
    app.waitForRest();
    EXPECT_THAT(tasks(), SizeIs(1));
    EXPECT_EQ(job().phase, Phase::failed);
}

TEST_F(SemanticOrganizingTest, ANewVersionDoesNotTakeThePlaceOfTheOneThatIsEdited) {
    provider().organize(u"Look through the list"_s);
    record();
    consent(false);
    app.waitForRest();
    const QUuid old = tasks().at(0).id;
    app.model->organizing()->organizeTaskWithAI(old);
    waitUntil([this] { return app.model->aiDataSharingConsent()->isAsking(); });
    app.model->activity()->set(&Activity::State::isEditing, true);
    consent();
    app.waitForRest();
    ASSERT_THAT(tasks(), SizeIs(2)) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_EQ(app.model->selection()->selectedTaskID(), old);
}

TEST_F(SemanticOrganizingTest, ARequestThatWasNeverAnsweredIsMadeAgainByAnotherJob) {
    provider().organize(u"Look through the list"_s);
    record();
    consent(false);
    app.waitForRest();
    const BackgroundWorkJob unanswered{.id = QUuid::createUuid(),
                                       .title = u"Lists"_s,
                                       .createdAt = SystemClock().now(),
                                       .phase = Phase::failed,
                                       .errorCategory = u"provider-timeout"_s,
                                       .retryCount = 1,
                                       .sourceTaskID = tasks()[0].id};
    app.model->jobs()->saveBackgroundJob(unanswered);
    app.model->worker()->resumeBackgroundJob(unanswered.id);
    EXPECT_EQ(app.model->jobs()->get(unanswered.id).phase, Phase::failed);
    consent();
    app.waitForRest();
    EXPECT_THAT(tasks(), SizeIs(2)) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_FALSE(app.model->jobs()->find(unanswered.id)) << "nobody needs to know any more";
    EXPECT_EQ(job().phase, Phase::completed);
    EXPECT_EQ(job().retryCount, 2);
}

TEST_F(SemanticOrganizingTest, QuittingDoesNotWaitForTheModel) {
    provider().answer({});
    record();
    consent();
    waitUntil([this] { return requests() == 1; });
    app.quit();
    EXPECT_EQ(job().phase, Phase::paused);
    app.restart();
    provider().organize(u"Look through the list"_s);
    app.model->worker()->resumeBackgroundJob(job().id);
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::completed) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_TRUE(bundle().taskDocument->semanticBaseline);
}

TEST_F(SemanticOrganizingTest, AnAnswerThatIsThereIsNotAskedForAgainAfterACrash) {
    provider().organize(u"Look through the list"_s);
    record();
    consent();
    waitUntil([this] { return !jobFiles().filter(u"-draft.json"_s).isEmpty(); });
    app.restart();
    ASSERT_THAT(tasks(), SizeIs(0));
    app.model->worker()->resumeBackgroundJob(job().id);
    app.waitForRest();
    ASSERT_THAT(tasks(), SizeIs(1)) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_TRUE(bundle().taskDocument->semanticBaseline);

    // The same for a task of the library, whose copy is not made again either.
    provider().organize(u"Read the list"_s);
    app.model->organizing()->organizeTaskWithAI(tasks()[0].id);
    waitUntil([this] {
        return requests() == 2 && job().derivedInput && jobFiles().contains(uuidText(job().id) + u"-draft.json"_s);
    });
    app.restart();
    const QUuid made = job().derivedInput->bundleID;
    app.model->worker()->resumeBackgroundJob(job().id);
    app.waitForRest();
    ASSERT_THAT(tasks(), SizeIs(2)) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_EQ(tasks()[0].id, made);
    EXPECT_TRUE(bundle().taskMarkdown->contains(u"Read the list"));
    EXPECT_EQ(requests(), 2);
}
