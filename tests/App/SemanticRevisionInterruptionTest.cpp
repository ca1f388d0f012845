#include "Support/ApplicationState.h"
#include "Support/Interruption.h"
#include "Support/ModelProvider.h"

using namespace Qt::StringLiterals;

namespace {

void makeTask(const QString& home) {
    TestApplication app(home);
    app.model->naming()->handleCompletedCapture(app.narrated());
    app.model->naming()->setNewTaskNameDraft(u"Lists"_s);
    app.model->naming()->confirmNewTaskName();
    app.waitForRest();
}

/// The application of a user with a model, who agrees to everything.
struct OrganizingApplication : TestApplication {
    OrganizingApplication(const QString& home, ModelProvider& provider) : TestApplication(home) {
        provider.moveToThisProcess();
        provider.choose(settings(), apiKeys);
        AIDataSharingConsentController* const consent = model->aiDataSharingConsent();
        QObject::connect(
            consent, &AIDataSharingConsentController::questionChanged, consent, [consent] { consent->answer(true); },
            Qt::QueuedConnection);
        provider.organize(u"Look through the list"_s);
    }

    void organize() const { model->organizing()->organizeTaskWithAI(model->tasks().records().at(0).id); }
    /// Returns when the model has just answered.
    void organizeUntilAnswered() const {
        organize();
        const QDir jobs(folders.captures() + u"/.background-jobs"_s);
        waitUntil([&] { return isAtRest() || !jobs.entryList({u"*-draft.json"_s}).isEmpty(); });
    }
};

/// There is no model any more: only the answer from before can help.
void carryOn(const TestApplication& app) {
    const std::vector<BackgroundWorkJob> jobs = app.model->jobs()->all();
    for (const BackgroundWorkJob& job : jobs) app.model->worker()->resumeBackgroundJob(job.id);
    app.waitForRest();
}

QString describeAfterRestart(TestApplication& app) {
    app.restart();
    app.waitForRest();
    return describe(app);
}

}  // namespace

TEST(SemanticRevisionInterruption, EveryRequestBecomesOneTask) {
    ModelProvider provider;
    expectAlwaysFinished({
        .prepare = makeTask,
        .run = [&](const QString& home) { OrganizingApplication(home, provider).organizeUntilAnswered(); },
        .state =
            [&](const QString& home) {
                OrganizingApplication app(home, provider);
                app.organize();
                app.waitForRest();
                return describeAfterRestart(app);
            },
        .temporary = u"/Temporary/"_s,
    });
}

TEST(SemanticRevisionInterruption, EveryAnswerBecomesOneTask) {
    ModelProvider provider;
    expectAlwaysFinished({
        .prepare =
            [&](const QString& home) {
                makeTask(home);
                OrganizingApplication(home, provider).organizeUntilAnswered();
            },
        .run = [](const QString& home) { carryOn(TestApplication(home)); },
        .state =
            [](const QString& home) {
                TestApplication app(home);
                for (int i = 0; i < 3 && app.model->tasks().records().size() < 2; ++i) carryOn(app);
                return describeAfterRestart(app);
            },
        .temporary = u"/Temporary/"_s,
    });
}
