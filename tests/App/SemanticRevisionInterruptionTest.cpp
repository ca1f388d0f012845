#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Support/Interruption.h"
#include "Support/ModelProvider.h"
#include "Support/TestApplication.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

QStringList jobFiles(const TestApplication& app) {
    return QDir(app.folders.captures() + u"/.background-jobs"_s).entryList(QDir::Files);
}

/// Leaves a task behind, and a job for it that was interrupted when the model had just answered.
void answeredRequest(const QString& home) {
    ModelProvider provider;
    TestApplication app(home);
    AppModel& model = *app.model;
    model.naming()->handleCompletedCapture(app.narrated());
    model.naming()->setNewTaskNameDraft(u"Lists"_s);
    model.naming()->confirmNewTaskName();
    app.waitForRest();

    provider.choose(app.settings(), app.apiKeys);
    provider.organize(u"Look through the list"_s);
    model.organizing()->organizeTaskWithAI(model.tasks().records().at(0).id);
    waitUntil([&] { return model.aiDataSharingConsent()->isAsking(); });
    model.aiDataSharingConsent()->answer(true);
    waitUntil([&] { return !jobFiles(app).filter(u"-draft.json"_s).isEmpty(); });
}

/// There is no model any more: only the answer from before can help.
void carryOn(const TestApplication& app) {
    const std::vector<BackgroundWorkJob> jobs = app.model->jobs()->all();
    for (const BackgroundWorkJob& job : jobs) app.model->worker()->resumeBackgroundJob(job.id);
    app.waitForRest();
}

/// For each UUID there is an x.
QString describe(const TestApplication& app) {
    QStringList found = jobFiles(app);
    for (const VantleTaskRecord& task : app.model->tasks().records()) {
        const QString zip = *app.model->tasks().zipPath(task.id);
        const auto bundle = VantleBundleInspector(app.folders.temporary()).inspect(zip);
        found += task.title + u": "_s + bundle.taskDocument->objective;
    }
    for (const BackgroundWorkJob& job : app.model->jobs()->all()) {
        found += title(job.phase) + u' ' + job.errorMessage.value_or(QString());
    }
    static const QRegularExpression uuid(u"[0-9A-F-]{36}"_s);
    return found.join(u'\n').replace(uuid, u"x"_s);
}

}  // namespace

TEST(SemanticRevisionInterruption, EveryAnswerBecomesOneTask) {
    expectAlwaysFinished({
        .prepare = answeredRequest,
        .run = [](const QString& home) { carryOn(TestApplication(home)); },
        .state =
            [](const QString& home) {
                TestApplication app(home);
                for (int i = 0; i < 3 && app.model->tasks().records().size() < 2; ++i) carryOn(app);
                app.restart();
                app.waitForRest();
                return describe(app);
            },
        .temporary = u"/Temporary/"_s,
    });
}
