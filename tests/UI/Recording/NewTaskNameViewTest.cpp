#include "Support/QmlWindow.h"
#include "Support/TestApplication.h"
#include "UI/OrvelWorkbenchNavigation.h"

namespace {

class NewTaskNameViewTest : public testing::Test {
  protected:
    NewTaskNameViewTest() { app.model->naming()->handleCompletedCapture(app.recorded()); }

    void moveTo(const QString& button) {
        for (int steps = 0; steps < 10 && window->focused() != button; ++steps) window->press(Qt::Key_Tab);
        ASSERT_EQ(window->focused(), button);
    }

    const TemporaryFolder home;
    TestApplication app{home};
    std::optional<QmlWindow> window{std::in_place, "NewTaskNameView { model: window.app }",
                                    QVariantMap{{QStringLiteral("app"), QVariant::fromValue(app.model.get())}}};
};

TEST_F(NewTaskNameViewTest, TypingANameAndReturnMakesTheTask) {
    window->press(Qt::Key_Return);
    window->type(QStringLiteral("  "));
    window->press(Qt::Key_Return);
    EXPECT_TRUE(app.model->activity()->isAwaitingTaskName());
    EXPECT_FALSE(app.model->naming()->isBusy());

    window->type(QStringLiteral("Weekly report"));
    window->press(Qt::Key_Return);
    waitUntil([this] { return app.model->tasks().records().size() == 1; });
    EXPECT_EQ(app.model->tasks().records()[0].title, u"Weekly report");
}

TEST_F(NewTaskNameViewTest, TypingGoesOnInTheNameWhenTheRecordingIsKept) {
    window->type(QStringLiteral("Weekly"));
    for (const QString& button : {QStringLiteral("Discard"), QStringLiteral("Record Again")}) {
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape}) {
            moveTo(button);
            window->press(Qt::Key_Return);
            waitUntil([this] { return window->focused() == u"Keep Naming"; });
            window->press(key);
            waitUntil([this] { return window->focused() == app.model->naming()->newTaskNameDraft(); });
            window->type(QStringLiteral(" a"));
        }
    }
    EXPECT_TRUE(app.model->activity()->isAwaitingTaskName());
    EXPECT_EQ(app.model->naming()->newTaskNameDraft(), u"Weekly a a a a");
}

TEST_F(NewTaskNameViewTest, DiscardsOnlyAfterAQuestion) {
    moveTo(QStringLiteral("Discard"));
    window->press(Qt::Key_Return);
    waitUntil([this] { return window->focused() == u"Keep Naming"; });
    window->press(Qt::Key_Tab);
    window->press(Qt::Key_Return);
    waitUntil([this] { return app.model->trash()->recoveryEntries().size() == 1; });
    waitUntil([this] { return !app.model->activity()->isAwaitingTaskName() && !app.model->naming()->isBusy(); });

    app.model->naming()->handleCompletedCapture(app.recorded());
    moveTo(QStringLiteral("Discard"));
    window->press(Qt::Key_Return);
    waitUntil([this] { return window->focused() == u"Keep Naming"; });
}

TEST_F(NewTaskNameViewTest, TheCharacterAsksForTheNameWhenItIsPressed) {
    window.reset();
    CaptureSessionResult recording = app.recorded();
    recording.stopReason = CaptureStopReason::durationLimit;
    app.model->naming()->handleCompletedCapture(recording);
    OrvelWorkbenchNavigation navigation;
    window.emplace("OrvelWorkbenchPresenceView { width: 320; model: window.app; navigation: window.navigation }",
                   QVariantMap{{QStringLiteral("app"), QVariant::fromValue(app.model.get())},
                               {QStringLiteral("navigation"), QVariant::fromValue(&navigation)}});
    EXPECT_FALSE(app.model->naming()->isCalled());
    window->press(Qt::Key_Tab);
    window->press(Qt::Key_Return);
    EXPECT_TRUE(app.model->naming()->isCalled());
    window.reset();
}

}  // namespace

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
