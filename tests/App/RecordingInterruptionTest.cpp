#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Support/Interruption.h"
#include "Support/TestApplication.h"

#include <QRegularExpression>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// Leaves a recording without a name behind.
std::function<void(const QString&)> recording(const QUuid& id) {
    return [id](const QString& home) {
        TestApplication app(home);
        app.model->naming()->handleCompletedCapture(app.narrated(id));
        app.quit();
    };
}

/// Does what a user would who wants a task of the recording.
void carryOn(const TestApplication& app) {
    AppModel& model = *app.model;
    const auto& pending = model.unfinishedRecordings()->pendingTranscriptions();
    if (!pending.empty()) {
        const QUuid id = pending[0].id;
        model.naming()->resumePendingTranscription(id);
        waitUntil([&] {
            return model.activity()->isAwaitingTaskName() || model.jobs()->find(id) || model.notices()->isShown();
        });
    }
    if (model.activity()->isAwaitingTaskName()) {
        model.naming()->setNewTaskNameDraft(u"Weekly report"_s);
        model.naming()->confirmNewTaskName();
    }
    const std::vector<BackgroundWorkJob> jobs = model.jobs()->all();
    for (const BackgroundWorkJob& job : jobs) model.worker()->resumeBackgroundJob(job.id);
    app.waitForRest();
}

/// All that there is, with the files in the data folder; for each UUID there is an x.
QString describe(const TestApplication& app) {
    QStringList found;
    for (const VantleTaskRecord& task : app.model->tasks().records()) {
        const auto bundle =
            VantleBundleInspector(app.folders.temporary()).inspect(*app.model->tasks().zipPath(task.id));
        found += u"task "_s + task.title;
        for (const TranscriptSegment& segment : bundle.transcript) found += u"narration "_s + segment.text;
    }
    for (const auto& recording : app.model->unfinishedRecordings()->pendingTranscriptions()) {
        found += u"recording "_s + recording.title;
    }
    for (const auto& entry : app.model->trash()->recoveryEntries()) found += u"in the trash "_s + entry.title;
    for (const BackgroundWorkJob& job : app.model->jobs()->all()) {
        found += u"job "_s + title(job.phase) + u' ' + job.errorMessage.value_or(QString());
    }
    for (const FolderEntry& entry : Files::contents(app.folders.data())) {
        if (entry.kind == FileKind::file) found += entry.path;
    }
    static const QRegularExpression uuid(u"[0-9A-F-]{36}"_s);
    return found.join(u'\n').replace(uuid, u"x"_s);
}

}  // namespace

TEST(RecordingInterruption, EveryRecordingBecomesOneTask) {
    expectAlwaysFinished({
        .prepare = recording(QUuid::createUuid()),
        .run = [](const QString& home) { carryOn(TestApplication(home)); },
        .state =
            [](const QString& home) {
                TestApplication app(home);
                for (int i = 0; i < 3 && app.model->tasks().records().empty(); ++i) carryOn(app);
                app.restart();
                app.waitForRest();
                return describe(app);
            },
        .temporary = u"/Temporary/"_s,
    });
}

TEST(RecordingInterruption, ADiscardedRecordingIsInTheTrashOrStillThere) {
    const QUuid id = QUuid::createUuid();
    expectWholeOrNothing({
        .prepare = recording(id),
        .run =
            [=](const QString& home) {
                const TestApplication app(home);
                app.model->naming()->resumePendingTranscription(id);
                app.model->naming()->abandon();
                app.waitForRest();
            },
        .state = [](const QString& home) { return describe(TestApplication(home)); },
        .temporary = u"/Temporary/"_s,
    });
}

TEST(RecordingInterruption, ARecordingComesBackFromTheTrashWhole) {
    expectWholeOrNothing({
        .prepare =
            [](const QString& home) {
                const TestApplication app(home);
                app.model->naming()->handleCompletedCapture(app.recorded());
                app.model->naming()->abandon();
                app.waitForRest();
            },
        .run =
            [](const QString& home) {
                const TestApplication app(home);
                app.model->trash()->restoreRecoveryEntry(app.model->trash()->recoveryEntries().at(0).id);
                waitUntil([&] {
                    return app.model->activity()->isAwaitingTaskName() || app.model->trash()->notices()->isShown();
                });
            },
        .state = [](const QString& home) { return describe(TestApplication(home)); },
        .temporary = u"/Temporary/"_s,
    });
}
