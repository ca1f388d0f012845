#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Core/Json/JsonText.h"
#include "Intelligence/Catalog/LLMModelCatalog.h"
#include "Support/HttpAnswer.h"
#include "Support/SecureServer.h"
#include "Support/TestApplication.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Phase = BackgroundWorkJob::Phase;
using testing::SizeIs;

namespace {

QByteArray summary(const QByteArray& objective, const QByteArray& evidence = "E1") {
    return R"({"schemaVersion":"recording-summary.v1","objective":{"text":")" + objective +
           R"(","evidenceRefs":["E1"]},"inputs":[],"workflow":[{"label":"Open","instruction":"Open it.","evidenceRefs":[")" +
           evidence + R"("]}],"completionCriteria":[{"text":"It is open.","evidenceRefs":["E1"]}],"unknowns":[]})";
}

/// As a provider wraps what its model says.
QByteArray answerOf(const QByteArray& text) {
    const QJsonObject message{{u"content"_s, QString::fromUtf8(text)}};
    const QJsonObject choice{{u"message"_s, message}, {u"finish_reason"_s, u"stop"_s}};
    return httpAnswer("200 OK", writeJson(QJsonObject{{u"choices"_s, QJsonArray{choice}}}));
}

class SemanticOrganizingTest : public testing::Test {
  protected:
    static void SetUpTestSuite() { server_ = std::make_unique<SecureServer>(); }
    static void TearDownTestSuite() { server_.reset(); }

    SemanticOrganizingTest() {
        const LLMModelConfiguration chosen{.selection = {.modelID = u"some-model"_s,
                                                         .provider = LLMProvider::qwen,
                                                         .baseURL = server().address(u"/v1"_s)}};
        ModelConfigurationStore(app.settings()).save(chosen);
        app.apiKeys.keys[LLMModelCatalog().resolve(chosen).keyScope().keychainAccount()] = u"sk-secret"_s;
        requestsBefore_ = server().requests().size();
    }

    static SecureServer& server() { return *server_; }
    std::size_t requests() const { return server().requests().size() - requestsBefore_; }

    void record() {
        app.model->naming()->handleCompletedCapture(app.narrated());
        app.model->naming()->setNewTaskNameDraft(u"Lists"_s);
        app.model->naming()->confirmNewTaskName();
    }
    void consent(bool isSharing = true) const {
        waitUntil([this] { return app.model->aiDataSharingConsent()->isAsking(); });
        app.model->aiDataSharingConsent()->answer(isSharing);
    }
    const std::vector<VantleTaskRecord>& tasks() const { return app.model->tasks().records(); }
    /// The only job, or the last one.
    const BackgroundWorkJob& job() const { return app.model->jobs()->all().back(); }
    VantleBundleInspection bundle(std::size_t index = 0) const {
        return VantleBundleInspector(app.folders.temporary())
            .inspect(*app.model->tasks().zipPath(tasks().at(index).id));
    }
    QStringList jobFiles() const {
        return QDir(app.folders.captures() + u"/.background-jobs"_s).entryList(QDir::Files | QDir::Hidden);
    }

    const TemporaryFolder home;
    TestApplication app{home};

  private:
    static inline std::unique_ptr<SecureServer> server_;
    std::size_t requestsBefore_ = 0;
};

}  // namespace

TEST_F(SemanticOrganizingTest, ANewRecordingIsOrganisedAfterTheUsersConsent) {
    server().answer(answerOf(summary("Look through the list")));
    record();
    waitUntil([this] { return app.model->aiDataSharingConsent()->isAsking(); });
    EXPECT_EQ(requests(), 0);
    consent();
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::completed) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_EQ(requests(), 1);
    EXPECT_TRUE(server().requests().back().contains("Open the list"));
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
}

TEST_F(SemanticOrganizingTest, ARejectedAnswerLeavesTheTaskAndCanBeAskedForAgain) {
    server().answer(answerOf(summary("Look through the list", "E99")));
    record();
    consent();
    app.waitForRest();
    ASSERT_THAT(tasks(), SizeIs(1));
    EXPECT_FALSE(bundle().taskDocument->semanticBaseline);
    EXPECT_EQ(job().phase, Phase::failed);
    EXPECT_EQ(job().errorCategory, u"semantic-safety-validation");
    EXPECT_TRUE(app.model->organizing()->failure().endsWith(u"\nunknownEvidenceReference"));

    const QUuid old = tasks()[0].id;
    server().answer(answerOf(summary("Look through the list")));
    app.model->organizing()->organizeTaskWithAI(old);
    EXPECT_TRUE(app.model->organizing()->isOrganizing());
    app.waitForRest();
    ASSERT_THAT(tasks(), SizeIs(2)) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_EQ(tasks()[0].parentTaskID, old);
    EXPECT_EQ(app.model->selection()->selectedTaskID(), tasks()[0].id);
    EXPECT_EQ(app.model->organizing()->failure(), u"");
    EXPECT_TRUE(bundle().taskDocument->semanticBaseline);
    app.model->selection()->selectOnly(old);
    EXPECT_EQ(app.model->organizing()->newAIResult(), tasks()[0].id);
}

TEST_F(SemanticOrganizingTest, QuittingDoesNotWaitForTheModel) {
    server().answer({});
    record();
    consent();
    waitUntil([this] { return requests() == 1; });
    app.quit();
    EXPECT_EQ(job().phase, Phase::paused);
    app.restart();
    server().answer(answerOf(summary("Look through the list")));
    app.model->worker()->resumeBackgroundJob(job().id);
    app.waitForRest();
    EXPECT_EQ(job().phase, Phase::completed) << job().errorMessage.value_or(QString()).toStdString();
    EXPECT_TRUE(bundle().taskDocument->semanticBaseline);
}

TEST_F(SemanticOrganizingTest, AnAnswerThatIsThereIsNotAskedForAgainAfterACrash) {
    server().answer(answerOf(summary("Look through the list")));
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
    server().answer(answerOf(summary("Read the list")));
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
