#include "Support/ApplicationState.h"
#include "Support/Interruption.h"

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
