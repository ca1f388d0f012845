#include "Support/RunAsync.h"
#include "Support/ScreenReaderUser.h"
#include "Support/TestApplication.h"
#include "UI/Windows.h"

#include <QApplication>
#include <QQuickWindow>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Somebody who uses the main window without seeing it.
class SpokenAnswers : public testing::Test {
  protected:
    SpokenAnswers() {
        windows.openTaskLibrary();
        window = qobject_cast<QQuickWindow*>(QGuiApplication::topLevelWindows().value(0));
        waitUntil([this] { return window->isActive(); });
    }

    static QAccessibleInterface* find(QAccessibleInterface* object, const QString& name) {
        if (!object || object->state().invisible) return nullptr;
        if (object->role() == QAccessible::Button && object->text(QAccessible::Name) == name) return object;
        for (int i = 0; i < object->childCount(); ++i) {
            if (QAccessibleInterface* const found = find(object->child(i), name)) return found;
        }
        return nullptr;
    }
    /// The button of this name, when it is there and can be used.
    QAccessibleInterface* find(const QString& name) const {
        return find(QAccessible::queryAccessibleInterface(window), name);
    }
    void press(const QString& name, std::source_location caller = std::source_location::current()) const {
        waitUntil([&] { return find(name); }, caller);
        find(name)->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    }

    void press(Qt::Key key, const QString& text = {}, Qt::KeyboardModifiers modifiers = {}) const {
        for (const auto type : {QEvent::ShortcutOverride, QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent event(type, key, modifiers, text);
            QCoreApplication::sendEvent(window, &event);
        }
        runPendingEvents();
    }

    /// Returns what is said of it.
    QStringList makeTaskOf(const CaptureSessionResult& recording) {
        app.model->naming()->handleCompletedCapture(recording);
        app.model->naming()->setNewTaskNameDraft(u"Report"_s);
        app.model->naming()->confirmNewTaskName();
        const QStringList news = user.hearsSoon();
        app.waitForRest();
        return news;
    }
    void makeTask() {
        EXPECT_THAT(makeTaskOf(app.demonstrated()), ElementsAre(u"The work bundle “Report” is ready."_s));
    }

    const QString reason =
        u"Save your changes before handing this to AI. The original version is kept. Press ⌘S to save."_s;
    const ScreenReaderUser user;
    const TemporaryFolder home;
    TestApplication app{home};
    QQmlEngine engine;
    Windows windows{engine, *app.model};
    QQuickWindow* window = nullptr;
};

}  // namespace

TEST_F(SpokenAnswers, ComeEachTimeThatTheUserDoesSomethingAndNotWhenAPageOpens) {
    ModelSetup& model = *app.model->languageModel();
    model.saveLLMConfiguration(model.models().at(0).toMap()[u"id"_s].toString(), u"key"_s);
    waitUntil([&] { return !model.isChangingLLMConfiguration(); });
    AIDataSharingConsentController& consent = *app.model->aiDataSharingConsent();
    const auto answer = [&](bool isSharing) {
        waitUntil([&] { return consent.isAsking(); });
        consent.answer(isSharing);
    };

    windows.navigation().showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::Agent);
    waitUntil([this] { return find(u"Test Connection"_s); });
    EXPECT_THAT(user.hears(), IsEmpty());
    for (int i = 0; i < 2; ++i) {
        press(u"Test Connection"_s);
        answer(false);
        const QStringList heard = user.hearsSoon();
        EXPECT_TRUE(model.isFailureMessage());
        EXPECT_THAT(heard, ElementsAre(model.llmConfigurationMessage()));
    }
    windows.navigation().showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::General);
    waitUntil([this] { return !find(u"Test Connection"_s); });
    windows.navigation().showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::Agent);
    waitUntil([this] { return find(u"Test Connection"_s); });
    EXPECT_THAT(user.hears(), IsEmpty());

    QObject::connect(
        &consent, &AIDataSharingConsentController::questionChanged, &consent,
        [&] {
            if (consent.isAsking()) consent.answer(true);
        },
        Qt::QueuedConnection);
    runAsync(consent.authorizeForUpload({u"OpenAI"_s, QUrl(u"https://api.openai.com/v1"_s)}));
    press(u"Revoke AI Data Sharing Consent"_s);
    EXPECT_THAT(user.hearsSoon(), ElementsAre(u"Consent revoked."_s));
}

TEST_F(SpokenAnswers, TellOfEachCopyAndOfARestoredTaskOnce) {
    makeTask();
    waitUntil([this] { return find(u"Copy Only"_s); });
    qobject_cast<QQuickItem*>(find(u"Copy Only"_s)->object())->forceActiveFocus();
    user.reached();
    for (int i = 0; i < 2; ++i) {
        press(u"Copy Only"_s);
        EXPECT_THAT(user.hearsSoon(), ElementsAre(u"The complete work bundle request is copied. Paste it once into "
                                                  "your AI assistant, review it, and send it yourself."_s));
    }
    EXPECT_THAT(user.reached(), IsEmpty()) << "the keyboard stays where it is while the button is busy";

    app.model->library()->requestSelectedDeletion();
    app.model->library()->deleteSelectedTasks();
    EXPECT_THAT(user.hearsSoon(), ElementsAre(u"1 work bundle moved to the trash."_s));
    app.waitForRest();
    windows.navigation().showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::Trash);
    waitUntil([this] { return find(u"Restore, Report"_s); });
    press(u"Restore, Report"_s);
    EXPECT_THAT(user.hearsSoon(), ElementsAre(u"Work Bundle Restored"_s, u"Trash is empty"_s));
}

TEST_F(SpokenAnswers, NameAPictureWhenItOpensAndSayItsPositionOnce) {
    makeTask();
    user.reached();
    press(u"Key step 1, 0:01 after the session began"_s);
    EXPECT_THAT(user.hearsSoon(),
                ElementsAre(testing::ResultOf([](const QString& news) { return news.startsWith(u"1 of "); },
                                              testing::IsTrue())));
    EXPECT_THAT(user.reached(), ElementsAre(u"Key-step Screenshot"_s));
}

TEST_F(SpokenAnswers, TellThatANoteWasRecordedAndTakenOutAgain) {
    makeTask();
    press(u"Record More"_s);
    waitUntil([this] {
        const QAccessibleInterface* const button = find(u"Finish Recording"_s);
        return button && button->object()->property("text").toString().endsWith(u"0:01"_s);
    });
    press(u"Finish Recording"_s);
    EXPECT_THAT(user.hearsSoon(), ElementsAre(reason, u"The recording was added to the new-version draft."_s));

    user.reached();
    press(u"Do Not Add Report supplementary recording.m4a"_s);
    EXPECT_THAT(user.hearsSoon(), ElementsAre(u"It will not be added."_s));
    EXPECT_THAT(user.reached(),
                Contains(testing::ResultOf([](const QString& name) { return name.startsWith(u"Key step 1"); },
                                           testing::IsTrue())));
}

TEST_F(SpokenAnswers, TellOnceWhyAChangedTaskCannotBeHandedOver) {
    makeTask();
    waitUntil([this] { return find(u"Copy Only"_s); });
    const auto reach = [this](const QString& name) {
        waitUntil([&] {
            press(Qt::Key_Tab);
            return user.reached().contains(name);
        });
    };
    reach(u"What Pemble Understood"_s);
    for (int i = 0; i < 5; ++i) press(Qt::Key_A, u"a"_s);
    press(Qt::Key_Tab);
    EXPECT_THAT(user.hearsSoon(), ElementsAre(reason));
    press(Qt::Key_A, u"a"_s);
    press(Qt::Key_Tab);
    EXPECT_THAT(user.hears(), IsEmpty());

    press(Qt::Key_S, {}, Qt::ControlModifier);
    EXPECT_THAT(user.hearsSoon(), ElementsAre(u"Changes saved. You can now hand this to AI."_s));
    app.waitForRest();
    reach(u"What Pemble Understood"_s);
    press(Qt::Key_A, u"a"_s);
    press(Qt::Key_Tab);
    EXPECT_THAT(user.hearsSoon(), ElementsAre(reason));
    press(u"Discard Changes"_s);
    EXPECT_THAT(user.hearsSoon(), ElementsAre(u"Changes discarded."_s)) << "nothing was saved";
}

TEST_F(SpokenAnswers, TellWhatASavedTaskStillLacks) {
    ASSERT_TRUE(makeTaskOf(app.narrated()).value(0).contains(u"incomplete"));
    waitUntil([this] { return find(u"Complete Work Steps"_s); });
    while (!user.reached().contains(u"What Pemble Understood"_s)) press(Qt::Key_Tab);
    press(Qt::Key_A, u"a"_s);
    EXPECT_THAT(user.hearsSoon(), ElementsAre(reason));
    press(Qt::Key_S, {}, Qt::ControlModifier);
    EXPECT_THAT(user.hearsSoon(),
                ElementsAre(u"The work bundle is not ready. Complete the items above first. Changes saved."_s));
}

TEST_F(SpokenAnswers, ReadTheIntroductionEachTimeItOpens) {
    for (int i = 0; i < 2; ++i) {
        windows.openIntroduction();
        const QStringList heard = user.hearsSoon();
        EXPECT_EQ(heard.size(), 1);
        EXPECT_TRUE(heard[0].startsWith(u"Introduction poster for Pemble"_s));
        QWindow* const introduction = QGuiApplication::focusWindow();
        ASSERT_NE(introduction, window);
        introduction->close();
        waitUntil([this] { return window->isActive(); });
    }
}

TEST(FirstMeeting, ComesToButtonsThatCanBeUsed) {
    const ScreenReaderUser user;
    const TemporaryFolder home;
    TestApplication app(home);
    app.settings().remove(WelcomeTour::completedVersionKey);
    app.restart();
    QQmlEngine engine;
    Windows windows(engine, *app.model);
    windows.openTaskLibrary();
    QStringList reached;
    const auto comesTo = [&](const QString& button) {
        waitUntil([&] { return (reached += user.reached()).contains(button); });
    };
    comesTo(u"Nice to meet you, Pemble"_s);
    app.model->welcomeTour()->advanceWelcomeTourToPermissions();
    comesTo(u"Everything is ready — let’s start"_s);
    EXPECT_THAT(reached, testing::Each(testing::ResultOf(
                             [](const QString& name) { return name.contains(u"unavailable"); }, testing::IsFalse())));
}

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    ScreenReaderUser::arrives();
    const QApplication application(argc, argv);
    return endBackgroundWork(RUN_ALL_TESTS());
}
