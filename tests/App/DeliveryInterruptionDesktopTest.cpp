#include "Support/ApplicationState.h"
#include "Support/Interruption.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(DeliveryInterruption, LeavesTheTaskAndNoFile) {
    expectAlwaysFinished({
        .prepare =
            [](const QString& home) {
                TestApplication app(home);
                app.model->naming()->handleCompletedCapture(app.narrated());
                app.model->naming()->setNewTaskNameDraft(u"Lists"_s);
                app.model->naming()->confirmNewTaskName();
                app.waitForRest();
            },
        .run =
            [](const QString& home) {
                const TestApplication app(home);
                DeliveryFlow& delivery = *app.model->delivery();
                const QUuid task = app.model->tasks().records().at(0).id;
                app.model->selection()->selectOnly(task);
                delivery.copyDispatchRequest(task);
                waitUntil([&] { return !delivery.isDispatching() || delivery.isConfirmingNoNarrationCopy(); });
                delivery.answerNoNarrationCopy(true);
                waitUntil([&] { return !delivery.isDispatching(); });
            },
        .state = [](const QString& home) { return describe(TestApplication(home)); },
    });
}
