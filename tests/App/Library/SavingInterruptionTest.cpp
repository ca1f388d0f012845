#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Support/Interruption.h"
#include "Support/TestApplication.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

const QString typed = u"Open the list."_s;

/// New versions come in front of it.
QUuid firstVersion(const TestApplication& app) { return app.model->tasks().records().back().id; }

void makeTaskAndType(const QString& home) {
    const TestApplication app(home);
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->setNewTaskNameDraft(u"Lists"_s);
    app.model->naming()->confirmNewTaskName();
    app.waitForRest();
    app.model->revisions()->unsavedChanges().keep(firstVersion(app), {.taskInstruction = typed});
}

void save(const QString& home) {
    const TestApplication app(home);
    const QUuid task = firstVersion(app);
    VantleBundleDraft draft(std::make_shared<VantleBundleInspection>(
        VantleBundleInspector(app.folders.temporary()).inspect(*app.model->tasks().zipPath(task))));
    draft.setUserTaskInstruction(typed);
    runAsync(app.model->revisions()->saveTaskRevision(draft, task));
}

}  // namespace

TEST(SavingInterruption, WhatIsSavedIsNotOfferedAgain) {
    expectWholeOrNothing({
        .prepare = makeTaskAndType,
        .run = save,
        .state =
            [](const QString& home) {
                const TestApplication app(home);
                const auto offered = runAsync(app.model->revisions()->unsavedChanges().find(firstVersion(app)));
                return u"%1 versions, %2"_s.arg(app.model->tasks().records().size())
                    .arg(offered ? *offered->taskInstruction : u"nothing is offered"_s);
            },
        .temporary = u"/Temporary/"_s,
    });
}
