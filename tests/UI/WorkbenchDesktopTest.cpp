#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Core/Async/NextSignal.h"
#include "Platform/SecondClick.h"
#include "Platform/WindowActivation.h"
#include "Style/UserHands.h"
#include "Support/AgentPrograms.h"
#include "Support/LibraryTasks.h"
#include "Support/ModelProvider.h"
#include "Support/Programs.h"
#include "Support/TestApplication.h"
#include "UI/Dialogs/OpenPanel.h"
#include "UI/Windows.h"

#include <QAccessible>
#include <QApplication>
#include <QProcess>
#include <QQuickItem>
#include <QQuickWindow>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// The main window over the whole application, used by mouse and keyboard.
class WorkbenchDesktopTest : public testing::Test {
  protected:
    explicit WorkbenchDesktopTest(uint taskCount = 0) : app(homeWithTasks(taskCount)) {
        windows.openTaskLibrary();
        window = qobject_cast<QQuickWindow*>(QGuiApplication::topLevelWindows().value(0));
        waitUntil([this] { return window->isActive() && !UserHands::shared().areKeysDropped(); });
    }

    /// The place where a person reads this text; nothing when it is not shown.
    static QQuickItem* find(QQuickItem* item, const QString& text) {
        if (!item->isVisible()) return nullptr;
        if (item->property("text") == text) return item;
        for (QQuickItem* child : item->childItems()) {
            if (QQuickItem* found = find(child, text)) return found;
        }
        return nullptr;
    }
    /// The first one around the item that has this property.
    static const QQuickItem* around(const QQuickItem* item, const char* property) {
        while (!item->property(property).isValid()) item = item->parentItem();
        return item;
    }
    void waitFor(const QString& text, std::source_location caller = std::source_location::current()) const {
        waitUntil([&] { return find(window->contentItem(), text); }, caller);
    }

    static void xdotool(const QStringList& arguments) {
        QProcess process;
        process.start(u"xdotool"_s, arguments);
        waitUntil([&] { return process.state() == QProcess::NotRunning; });
    }
    static void press(const QString& keys) { xdotool({u"key"_s, keys}); }
    static bool canBeClicked(const QQuickItem* item, QPointF place) {
        for (const QQuickItem* view = item->parentItem(); view; view = view->parentItem()) {
            if (view->clip() && !view->contains(view->mapFromItem(item, place))) return false;
        }
        return item->isEnabled();
    }
    /// Where the middle of the item comes to rest, in sight or not.
    QPointF restingPlace(const std::function<const QQuickItem*()>& findItem, bool isInSight = false,
                         std::source_location caller = std::source_location::current()) const {
        std::optional<QPointF> place;
        int framesAtRest = 0;
        const QObject watcher;
        QObject::connect(window, &QQuickWindow::afterAnimating, &watcher, [&] {
            const std::optional<QPointF> before = std::exchange(place, std::nullopt);
            if (const QQuickItem* item = findItem()) {
                const QPointF middle(item->width() / 2, item->height() / 2);
                if (!isInSight || canBeClicked(item, middle)) place = item->mapToGlobal(middle);
            }
            framesAtRest = place && place == before ? framesAtRest + 1 : 0;
        });
        const auto rests = [&] {
            window->update();
            return framesAtRest >= 3;  // what has just begun to move is still at its place
        };
        waitUntil(rests, caller);
        return *place;
    }
    /// Clicks as a person does: when the item can be used and nothing moves it any more.
    void click(const std::function<const QQuickItem*()>& findItem, int button = 1,
               std::source_location caller = std::source_location::current()) const {
        const QPoint place = restingPlace(findItem, true, caller).toPoint();
        waitUntil([] { return SecondClick::remaining() == 0ms; }, caller);
        xdotool({u"mousemove"_s, QString::number(place.x()), QString::number(place.y()), u"click"_s,
                 QString::number(button)});
    }
    void click(const QString& text, int button = 1,
               std::source_location caller = std::source_location::current()) const {
        click([&] { return find(window->contentItem(), text); }, button, caller);
    }

    /// What a screen reader finds under this name.
    static QAccessibleInterface* read(QAccessibleInterface* object, QAccessible::Role role, const QString& name) {
        if (object->state().invisible) return nullptr;
        if (object->role() == role && object->text(QAccessible::Name) == name) return object;
        for (int i = 0; i < object->childCount(); ++i) {
            if (QAccessibleInterface* found = read(object->child(i), role, name)) return found;
        }
        return nullptr;
    }
    QAccessibleInterface* read(QAccessible::Role role, const QString& name) const {
        return read(QAccessible::queryAccessibleInterface(window), role, name);
    }
    void pressByScreenReader(QAccessible::Role role, const QString& name) const {
        read(role, name)->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    }

    /// Everything that a screen reader comes to and can't tell what it is, by its role and place.
    static QStringList nameless(const QAccessibleInterface* object) {
        if (object->state().invisible) return {};
        QStringList found;
        if (object->state().focusable && object->text(QAccessible::Name).trimmed().isEmpty()) {
            QDebug(&found.emplaceBack()) << object->role() << object->rect();
        }
        for (int i = 0; i < object->childCount(); ++i) found += nameless(object->child(i));
        return found;
    }
    QStringList nameless() const { return nameless(QAccessible::queryAccessibleInterface(window)); }

    /// "Task 1" and so on, the first one on top.
    QString homeWithTasks(uint count) const {
        SystemClock clock;
        TaskLibraryStore library(clock, home.path() + u"/Orvel Rududizir/Task Library"_s);
        for (uint number = count; number >= 1; --number) {
            runAsync(library.saveBuiltBundle(builtBundle(home.path(), number), u"Task %1"_s.arg(number),
                                             VantleTaskTitleOrigin::userProvided, {}));
        }
        return home.path();
    }

    void record(const QStringList& names) {
        for (const QString& name : names) {
            app.model->naming()->handleCompletedCapture(app.recorded());
            app.model->naming()->setNewTaskNameDraft(name);
            app.model->naming()->confirmNewTaskName();
            app.waitForRest();
        }
    }

    /// Closes the message by keyboard, as soon as it takes keys.
    void answerNotice(std::source_location caller = std::source_location::current()) const {
        waitUntil([] { return !UserHands::shared().areKeysDropped(); }, caller);
        press(u"Return"_s);
        waitUntil([this] { return !app.model->notices()->isShown(); }, caller);
    }

    const TemporaryFolder home;
    TestApplication app;
    QQmlEngine engine;
    Windows windows{engine, *app.model};
    QQuickWindow* window = nullptr;
};

}  // namespace

TEST_F(WorkbenchDesktopTest, ARecordingBecomesATaskThatCanBeHandedOverAndDeleted) {
    app.model->shortcut()->setGlobalShortcut(AppShortcut{15, AppShortcut::control, u"R"_s});
    windows.openIntroduction();
    waitUntil([this] { return windows.navigation().isIntroductionPresented(); });
    app.model->recording()->toggleSession();
    waitUntil([this] { return app.model->activity()->isRecording() && !window->isVisible(); });
    waitUntil([this] { return !windows.navigation().isIntroductionPresented(); });
    app.model->recording()->toggleSession();
    waitFor(u"Name this workflow"_s);
    waitUntil([this] { return window->visibility() == QWindow::Windowed && window->isActive(); });

    // The files of this recording exist only for the test's equipment, which the application notices.
    waitFor(u"Recording Preserved; Resume Point Not Saved"_s);
    answerNotice();

    const QString name = u"Report & <b>plan</b>"_s;
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->setNewTaskNameDraft(name);
    app.model->naming()->confirmNewTaskName();
    waitFor(u"Steps Pemble Recorded"_s);
    waitUntil([this] { return app.model->activity()->canMutateTaskLibraryStructure(); });

    const DeliveryFlow& delivery = *app.model->delivery();
    click(u"Copy and Open Codex / ChatGPT"_s);
    waitUntil([&] { return delivery.isConfirmingNoNarrationCopy(); });
    press(u"Escape"_s);
    waitUntil([&] { return !delivery.isDispatching(); });

    click(name);
    press(u"Delete"_s);
    waitFor(u"Move to Trash"_s);
    press(u"Return"_s);  // keeps it
    waitUntil([this] { return app.model->library()->pendingDeletionCount() == 0; });
    press(u"Delete"_s);
    waitFor(u"Move to Trash"_s);
    press(u"Tab"_s);
    press(u"Return"_s);
    waitFor(u"No Work Bundles Yet"_s);

    const std::pair<RecordingPhase, QString> startButton[] = {
        {RecordingPhase::preparing, u"Preparing to Record…"_s},
        {RecordingPhase::recording, u"Finish & Package"_s},
        {RecordingPhase::idle, u"Show Pemble a New Task"_s},
    };
    for (const auto& [phase, text] : startButton) {
        app.model->activity()->set(&Activity::State::recording, phase);
        waitFor(text);
    }
}

TEST_F(WorkbenchDesktopTest, AnAgentComesInFrontWhenNoSecondClickCanBringThisWindowBack) {
    record({u"First"_s});
    click(u"First"_s);
    const RunningApplications applications;
    const auto isAgentInFront = [&] {
        const auto agent = AgentPrograms::windowOf(applications, u"chatgpt"_s);
        const auto front = applications.frontmostWindow();
        return agent && front && agent->id == front->id;
    };
    for (const bool isRunning : {false, true}) {
        SCOPED_TRACE(isRunning);
        click(u"Copy and Open Codex / ChatGPT"_s);
        click(u"Continue Copying"_s);
        waitUntil(isAgentInFront);
        EXPECT_EQ(SecondClick::remaining(), 0ms);
        waitUntil([this] { return !app.model->delivery()->isDispatching(); });
        windows.openTaskLibrary();
        waitUntil([this] { return window->isActive(); });
    }
}

TEST_F(WorkbenchDesktopTest, ANameThatIsBeingWrittenIsKeptWhenTheUserClicksAnotherTask) {
    record({u"First"_s, u"Second"_s});
    const auto& tasks = app.model->tasks().records();
    click(u"First"_s);
    waitUntil([&] { return tasks.size() == 2 && app.model->selection()->shownTaskID() == tasks.back().id; });
    pressByScreenReader(QAccessible::Button, u"Rename"_s);
    waitUntil([this] { return read(QAccessible::EditableText, u"Rename task"_s); });
    xdotool({u"type"_s, u"Third"_s});
    waitFor(u"Third"_s);
    click(u"Second"_s);
    waitUntil([&] { return std::ranges::count(tasks, u"Third"_s, &VantleTaskRecord::title) == 1; });
    app.waitForRest();

    // Quitting leaves it as well.
    pressByScreenReader(QAccessible::Button, u"Rename"_s);
    waitUntil([this] { return read(QAccessible::EditableText, u"Rename task"_s); });
    xdotool({u"type"_s, u"Fourth"_s});
    waitFor(u"Fourth"_s);
    Async<> ready = nextSignal(*app.model, &AppModel::readyToQuit);
    press(u"ctrl+q"_s);
    runAsync(std::move(ready));
    EXPECT_EQ(std::ranges::count(tasks, u"Fourth"_s, &VantleTaskRecord::title), 1);
}

TEST_F(WorkbenchDesktopTest, WhatIsOnThePageOutlivesLeavingItAndClosingTheWindow) {
    record({u"First"_s, u"Second"_s});
    const auto& tasks = app.model->tasks().records();
    const auto firstID = std::ranges::find(tasks, u"First"_s, &VantleTaskRecord::title)->id;
    click(u"First"_s);
    waitUntil([&] { return app.model->selection()->shownTaskID() == firstID; });
    click(u"Record More"_s);
    UnsavedChanges& kept = app.model->revisions()->unsavedChanges();
    const auto notes = [&](bool isUnfinished) {
        const auto work = runAsync(kept.find(firstID));
        return work ? std::ranges::count(work->files, isUnfinished, &UnsavedFile::isUnfinished) : 0;
    };
    waitUntil([&] { return notes(true) == 1; });
    waitFor(u"Finish Recording 0:01"_s);
    window->close();
    waitUntil([&] { return notes(false) == 1; });
    windows.openTaskLibrary();
    waitUntil([this] { return window->isActive(); });

    click(u"Second"_s);
    waitFor(u"Finish Your Edits First"_s);
    press(u"Return"_s);  // saves
    waitUntil([&] { return tasks.size() == 3; });
    waitUntil([&] { return app.model->tasks().find(app.model->selection()->shownTaskID())->title == u"Second"; });
    EXPECT_EQ(notes(false), 0);
}

TEST_F(WorkbenchDesktopTest, ReturnSavesOnlyForWhoHasLeftTheControlsAndEndsNoNote) {
    record({u"First"_s});
    const auto& tasks = app.model->tasks().records();
    click(u"First"_s);
    click(u"Record More"_s);
    waitFor(u"Finish Recording 0:01"_s);
    const QPoint greyed = restingPlace([this] { return find(window->contentItem(), u"Capture Screen"_s); }).toPoint();
    xdotool({u"mousemove"_s, QString::number(greyed.x()), QString::number(greyed.y()), u"click"_s, u"1"_s});
    press(u"Return"_s);
    waitFor(u"Finish Recording 0:03"_s);
    EXPECT_EQ(tasks.size(), 1);

    pressByScreenReader(QAccessible::Button, u"Finish Recording"_s);
    waitFor(u"Waiting for the New Version"_s);
    click(u"Key Steps"_s);
    press(u"Return"_s);
    waitUntil([&] { return tasks.size() == 2; });
}

TEST_F(WorkbenchDesktopTest, WhoGoesOnEditingIsBackInTheText) {
    record({u"First"_s, u"Second"_s});
    click(u"Describe the goal, inputs, and completion criteria…"_s);
    const auto text = [this] { return window->activeFocusItem()->property("text").toString(); };
    xdotool({u"type"_s, u"send it"_s});
    waitUntil([&] { return text() == u"send it"; });
    click(u"First"_s);
    waitFor(u"Finish Your Edits First"_s);
    click(u"Go On Editing"_s);
    waitUntil([&] { return text() == u"send it"; });
    press(u"s"_s);
    waitUntil([&] { return text() == u"send its"; });
}

TEST_F(WorkbenchDesktopTest, WhatWasWrittenBeforeASaveCanBeTakenBack) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->setNewTaskNameDraft(u"Weekly"_s);
    app.model->naming()->confirmNewTaskName();
    app.waitForRest();
    click(u"Describe the goal, inputs, and completion criteria…"_s);
    const auto text = [this] { return window->activeFocusItem()->property("text").toString(); };
    for (const QString& saved : {u"a  b"_s, u"a  bc"_s}) {
        xdotool({u"type"_s, saved.size() == 4 ? saved : u"c"_s});
        waitUntil([&] { return text() == saved; });
        const std::size_t count = app.model->tasks().records().size();
        press(u"ctrl+s"_s);
        waitUntil([&] {
            return app.model->tasks().records().size() == count + 1 && !app.model->activity()->isEditing() &&
                   find(window->contentItem(),
                        u"The new version “Weekly” was created. The original version is still "
                        u"available."_s);
        });
        EXPECT_EQ(text(), saved) << "the user goes on writing there";
    }
    press(u"ctrl+z"_s);
    waitUntil([&] { return text() == u"a  b"; });
    press(u"ctrl+shift+z"_s);
    waitUntil([&] { return text() == u"a  bc"; });
}

TEST_F(WorkbenchDesktopTest, ASaveLeavesEverythingUnderThePointerWhereItIs) {
    CaptureSessionResult recording = app.recorded();
    recording.transcript = {{.id = QUuid::createUuid(), .text = u"Copy the price into the report."_s, .isFinal = true}};
    app.model->naming()->handleCompletedCapture(recording);
    app.model->naming()->setNewTaskNameDraft(u"Weekly"_s);
    app.model->naming()->confirmNewTaskName();
    app.waitForRest();
    const auto places = [this] {
        std::map<QString, QPointF> places;
        for (const QString& text : {u"Copy the price into the report."_s, u"What Pemble Understood"_s,
                                    u"Steps Pemble Recorded"_s, u"Key Steps"_s, u"Copy Only"_s}) {
            places[text] = restingPlace([&] { return find(window->contentItem(), text); });
        }
        return places;
    };
    const QString warning = u"The work bundle is still incomplete"_s;
    waitFor(warning);
    for (const auto& [place, isComplete] :
         {std::pair(u"Was something misheard or left out? Write the goal, inputs, and completion criteria here."_s,
                    false),
          std::pair(u"Complete Work Steps"_s, true)}) {
        click(place);
        waitUntil([this] { return window->activeFocusItem()->property("readOnly") == false; });
        xdotool({u"type"_s, u"Copy it"_s});
        waitFor(u"Save Changes"_s);
        const auto before = places();
        std::set<double> seen;
        const QObject watcher;
        QObject::connect(window, &QQuickWindow::frameSwapped, &watcher, [&] {
            const QQuickItem* const title = find(window->contentItem(), u"What Pemble Understood"_s);
            if (title) seen.insert(title->mapToGlobal(QPointF(0, title->height() / 2)).y());
        });
        press(u"ctrl+s"_s);
        waitFor(u"The new version “Weekly” was created. The original version is still available."_s);
        waitUntil([&] { return (find(window->contentItem(), warning) == nullptr) == isComplete; });
        EXPECT_EQ(places(), before);
        EXPECT_THAT(seen, testing::ElementsAre(before.at(u"What Pemble Understood"_s).y())) << "in each frame";
    }
}

TEST_F(WorkbenchDesktopTest, TheCharacterWaitsOnTheDesktopOnlyWhenTheWindowIsAway) {
    const auto isOnDesktop = [] {
        return std::ranges::any_of(QGuiApplication::topLevelWindows(), [](const QWindow* panel) {
            return panel->flags().testFlag(Qt::BypassWindowManagerHint);
        });
    };
    waitUntil([this] { return windows.navigation().isWorkbenchPresented(); });
    EXPECT_FALSE(isOnDesktop()) << "not even for a moment";
    window->close();
    waitUntil(isOnDesktop);
}

TEST_F(WorkbenchDesktopTest, NothingTurnsBehindTheFirstMeeting) {
    const TemporaryFolder newHome;
    TestApplication newApp(newHome);
    newApp.settings().remove(WelcomeTour::completedVersionKey);
    newApp.restart();
    Windows newWindows(engine, *newApp.model);
    newWindows.showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::Trash);
    EXPECT_EQ(newWindows.navigation().route(), OrvelWorkbenchNavigation::OrvelWorkbenchRoute::Bundles);
    EXPECT_NE(newWindows.navigation().settingsSection(), OrvelWorkbenchNavigation::OrvelSettingsSection::Trash);
}

TEST_F(WorkbenchDesktopTest, AMessageStaysWhenItTakesThePlaceOfAnother) {
    Notices& notices = *app.model->notices();
    notices.askToFinishEdits(u"Quitting must wait."_s, [] {});
    waitFor(u"Quitting must wait."_s);
    notices.post(u"Not Saved"_s, u"Something failed."_s);
    waitFor(u"Something failed."_s);
    answerNotice();
    notices.post(u"Not Saved"_s, u"Something failed."_s);
    waitFor(u"Something failed."_s);
    notices.askToFinishEdits(u"Quitting must wait."_s, [] {});
    waitFor(u"Quitting must wait."_s);
    waitUntil([] { return !UserHands::shared().areKeysDropped(); });
    EXPECT_TRUE(notices.isShown());
}

TEST_F(WorkbenchDesktopTest, AsksBeforeALanguageModelLeavesOutTheUsersTexts) {
    const QString waiting = u"Waiting for your permission"_s;
    const QString organizingText = u"AI is organizing the task and steps…"_s;
    ModelProvider provider;
    provider.choose(app.settings(), app.apiKeys);
    app.model->languageModel()->refreshLLMConfigurationStatus();
    app.model->naming()->handleCompletedCapture(app.narrated());
    app.model->naming()->setNewTaskNameDraft(u"Lists"_s);
    app.model->naming()->confirmNewTaskName();
    waitUntil([this] { return app.model->aiDataSharingConsent()->isAsking(); });
    waitFor(waiting);
    EXPECT_FALSE(find(window->contentItem(), organizingText)) << "nothing has been sent yet";
    app.model->aiDataSharingConsent()->answer(false);
    app.waitForRest();
    const VantleTaskRecord recorded = app.model->tasks().records()[0];
    VantleBundleDraft draft(std::make_shared<const VantleBundleInspection>(
        VantleBundleInspector(app.folders.temporary()).inspect(*app.model->tasks().zipPath(recorded.id))));
    draft.setUserTaskInstruction(u"My own words"_s);
    const VantleTaskRecord written = runAsync(app.model->revisions()->saveTaskRevision(draft, recorded.id));
    waitUntil([&] { return app.model->selection()->shownTaskID() == written.id; });

    const SemanticRevisionFlow& organizing = *app.model->organizing();
    const QString question = u"Make a New Version Without Your Own Text?"_s;
    waitUntil([&] { return organizing.canOrganize(); });
    waitFor(u"My own words"_s);
    waitFor(u"Organize with AI"_s);
    const auto ask = [&] {
        pressByScreenReader(QAccessible::Button, u"Organize with AI"_s);
        waitFor(question);
        waitUntil([] { return !UserHands::shared().areKeysDropped(); });
    };
    ask();
    press(u"Return"_s);  // keeps everything as it is
    waitUntil([&] { return !find(window->contentItem(), question); });
    EXPECT_FALSE(organizing.isOrganizing());

    ask();
    press(u"Tab"_s);
    press(u"Return"_s);
    waitUntil([this] { return app.model->aiDataSharingConsent()->isAsking(); });
    waitFor(waiting);
    EXPECT_FALSE(find(window->contentItem(), organizingText)) << "nothing has been sent yet";
    app.model->aiDataSharingConsent()->answer(false);
    app.waitForRest();
}

TEST_F(WorkbenchDesktopTest, AScreenReaderCanNameEverythingAndReadNoKey) {
    QAccessible::setActive(true);
    app.model->naming()->handleCompletedCapture(app.recorded());
    waitFor(u"Name this workflow"_s);
    EXPECT_EQ(nameless(), QStringList());
    app.model->naming()->setNewTaskNameDraft(u"Report"_s);
    app.model->naming()->confirmNewTaskName();
    waitFor(u"Steps Pemble Recorded"_s);
    EXPECT_EQ(nameless(), QStringList());

    using Section = OrvelWorkbenchNavigation::OrvelSettingsSection;
    const std::pair<Section, QString> pages[] = {{Section::Persona, u"Choose Your Digital Intern"_s},
                                                 {Section::Permissions, u"Microphone"_s},
                                                 {Section::General, u"Keyboard Shortcut"_s},
                                                 {Section::Updates, u"Updates"_s},
                                                 {Section::Trash, u"Trash is empty"_s},
                                                 {Section::Agent, u"API Key"_s}};
    for (const auto& [section, text] : pages) {
        windows.navigation().showSettings(section);
        waitFor(text);
        EXPECT_EQ(nameless(), QStringList()) << text.toStdString();
    }

    QAccessibleInterface* key = read(QAccessible::EditableText, u"API Key"_s);
    ASSERT_TRUE(key);
    key->actionInterface()->doAction(QAccessibleActionInterface::setFocusAction());
    for (const auto& letter : {u"s"_s, u"k"_s}) press(letter);
    waitUntil([&] { return key->textInterface()->characterCount() == 2; });
    EXPECT_EQ(key->textInterface()->text(0, 2), u"●●"_s);
    EXPECT_FALSE(key->text(QAccessible::Value).contains(u's'));
    press(u"Tab"_s);
    press(u"Return"_s);
    waitUntil([this] { return app.model->languageModel()->hasConfiguredLLMAPIKey(); });
    EXPECT_THAT(app.apiKeys.keys, testing::Contains(testing::Pair(testing::_, u"sk"_s)));
}

TEST_F(WorkbenchDesktopTest, AScreenReaderTurnsASettingOnAndOff) {
    QAccessible::setActive(true);
    windows.navigation().showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::General);
    waitFor(u"Keyboard Shortcut"_s);
    for (const bool isOn : {true, false}) {
        QAccessibleInterface* setting = read(QAccessible::CheckBox, u"Open Pemble at Login"_s);
        ASSERT_TRUE(setting);
        setting->actionInterface()->doAction(QAccessibleActionInterface::toggleAction());
        EXPECT_EQ(app.model->launchAtLogin()->isEnabled(), isOn);
        EXPECT_EQ(bool(setting->state().checked), isOn);
    }
}

TEST_F(WorkbenchDesktopTest, NothingBehindTheNamingSheetCanBeUsed) {
    QAccessible::setActive(true);
    windows.showRequiredSetup();
    waitFor(u"Back to Work Bundles"_s);
    app.model->naming()->handleCompletedCapture(app.recorded());
    waitFor(u"Name this workflow"_s);
    waitFor(u"Work Bundles"_s);
    for (const auto& keys : {u"a"_s, u"ctrl+comma"_s, u"F10"_s, u"b"_s}) press(keys);
    waitUntil([this] { return app.model->naming()->newTaskNameDraft() == u"ab"; });
    pressByScreenReader(QAccessible::Button, u"Settings"_s);
    EXPECT_EQ(windows.navigation().route(), OrvelWorkbenchNavigation::OrvelWorkbenchRoute::Bundles);
}

TEST_F(WorkbenchDesktopTest, WhatOpensLastLiesInFrontAndHasTheKeyboard) {
    const QString question = u"Something failed."_s;
    app.model->notices()->post(u"Not Saved"_s, question);
    waitFor(question);
    app.model->naming()->handleCompletedCapture(app.recorded());
    waitFor(u"Name this workflow"_s);
    for (const auto& keys : {u"a"_s, u"Escape"_s, u"b"_s}) press(keys);
    waitUntil([this] { return app.model->naming()->newTaskNameDraft() == u"ab"; });
    press(u"Return"_s);
    waitUntil([this] { return !app.model->activity()->isAwaitingTaskName(); });
    EXPECT_TRUE(find(window->contentItem(), question)) << "it waits behind the sheet";
    answerNotice();
}

TEST_F(WorkbenchDesktopTest, WhatIsTypedIntoALockedTextIsRefusedAndReachesNoOtherTask) {
    record({u"First"_s, u"Second"_s});
    const auto& tasks = app.model->tasks().records();
    const QUuid first = std::ranges::find(tasks, u"First"_s, &VantleTaskRecord::title)->id;
    const QUuid second = std::ranges::find(tasks, u"Second"_s, &VantleTaskRecord::title)->id;
    click(u"Describe the goal, inputs, and completion criteria…"_s);
    const auto property = [this](const char* name) { return window->activeFocusItem()->property(name); };
    waitUntil([&] { return property("readOnly") == false; });

    app.model->jobs()->saveBackgroundJob(BackgroundWorkJob::toOrganize(second, u"Second"_s, SystemClock().now()));
    waitUntil([&] { return property("readOnly") == true; });
    press(u"a"_s);
    const QList<QQuickItem*> layers = window->contentItem()->childItems();
    const auto overlay = std::ranges::find_if(layers, [](auto* layer) { return layer->inherits("QQuickOverlay"); });
    waitUntil([&] { return find(*overlay, u"AI is organizing this task. You can change it when that is done."_s); });

    app.model->selection()->selectOnly(first);  // as when another version is ready
    xdotool({u"type"_s, u"bc"_s});
    waitUntil([&] { return !UserHands::shared().areKeysDropped() && property("readOnly") == false; });
    press(u"d"_s);
    waitUntil([&] { return property("text") == u"d"_s; });
}

TEST_F(WorkbenchDesktopTest, TheKeyboardGoesOnAtTheTaskThatWasNamedAndNotAtTheButtonForTheNextOne) {
    QAccessible::setActive(true);
    waitFor(u"Show Pemble a New Task"_s);
    find(window->contentItem(), u"Show Pemble a New Task"_s)->forceActiveFocus(Qt::TabFocusReason);
    const auto isAt = [this](const QString& task) {
        const QAccessibleInterface* const row = read(QAccessible::ListItem, task);
        return row && row->state().focused;
    };
    for (const auto& name : {u"Report"_s, u"List"_s}) {
        app.model->naming()->handleCompletedCapture(app.recorded());
        waitUntil([this] { return window->activeFocusItem()->inputMethodQuery(Qt::ImEnabled).toBool(); });
        xdotool({u"type"_s, name});
        press(u"Return"_s);
        waitUntil([&] { return isAt(name); });
        press(u"Return"_s);
        waitUntil([&] { return app.isAtRest() && isAt(name); });
    }
    EXPECT_FALSE(app.model->activity()->isRecording());
    EXPECT_EQ(app.model->tasks().records().size(), 2);
}

class SavingDesktopTest : public WorkbenchDesktopTest,
                          public testing::WithParamInterface<std::pair<const char*, const char*>> {};

TEST_P(SavingDesktopTest, TheKeyboardStaysInTheHeaderWhenTheButtonThatItWasAtIsGone) {
    const QString button = QString::fromUtf8(GetParam().first);
    QAccessible::setActive(true);
    app.model->naming()->handleCompletedCapture(app.demonstrated());
    app.model->naming()->setNewTaskNameDraft(u"Report"_s);
    app.model->naming()->confirmNewTaskName();
    const auto text = [this] { return read(QAccessible::EditableText, u"What Pemble Understood"_s); };
    waitUntil([&] { return text() && app.isAtRest(); });
    qobject_cast<QQuickItem*>(text()->object())->forceActiveFocus(Qt::TabFocusReason);
    xdotool({u"type"_s, u"Copy the list"_s});
    waitFor(u"Copy the list"_s);
    waitFor(button);
    find(window->contentItem(), button)->forceActiveFocus(Qt::TabFocusReason);
    press(QString::fromUtf8(GetParam().second));
    waitUntil([&] { return app.model->tasks().records().size() == 2; });
    waitUntil([this] {
        const QAccessibleInterface* const rename = read(QAccessible::Button, u"Change workflow name"_s);
        return rename && rename->state().focused;
    });
}

INSTANTIATE_TEST_SUITE_P(Ways, SavingDesktopTest,
                         testing::Values(std::pair("Save Changes", "space"), std::pair("Discard Changes", "ctrl+s")));

TEST_F(WorkbenchDesktopTest, AFileDialogGivesWayToTheQuestionForTheName) {
    OpenPanel files;
    files.open();
    waitUntil([this] { return QGuiApplication::focusWindow() && QGuiApplication::focusWindow() != window; });
    app.model->naming()->handleCompletedCapture(app.recorded());
    waitFor(u"Name this workflow"_s);
    waitUntil([this] {
        const QQuickItem* const field = window->activeFocusItem();
        return window->isActive() && !QGuiApplication::modalWindow() && field && field->inherits("QQuickTextInput");
    });
    xdotool({u"type"_s, u"Totals"_s});
    waitUntil([this] { return app.model->naming()->newTaskNameDraft() == u"Totals"; });
}

TEST_F(WorkbenchDesktopTest, WhatShowsItselfLeavesTheKeyboardToTheProgramInUse) {
    const RunningApplications applications;
    const QString column = home.path() + u"/column"_s;
    const Program other(applications, u"Column"_s, u"xterm"_s,
                        {u"-geometry"_s, u"+900+400"_s, u"-title"_s, u"Column"_s, u"-e"_s, u"sh"_s, u"-c"_s,
                         u"cat > \"$0\""_s, column});
    const auto typeIntoColumn = [&](const QString& line) {
        xdotool({u"type"_s, line + u'\n'});
        waitUntil([&] { return QString::fromUtf8(home.read("column")).endsWith(line + u'\n'); });
    };
    const auto makeItsWay = [&](const std::function<void()>& hide) {
        hide();
        waitUntil([this] { return !isInSight(*window); });
        other.bringToFront();
        typeIntoColumn(u"total 15"_s);
    };

    makeItsWay([this] { window->showMinimized(); });
    CaptureSessionResult recording = app.recorded();
    recording.stopReason = CaptureStopReason::durationLimit;
    app.model->naming()->handleCompletedCapture(recording);
    waitFor(u"Name this workflow"_s);
    waitUntil([this] { return window->isExposed(); });
    typeIntoColumn(u"total 16"_s);
    EXPECT_EQ(app.model->naming()->newTaskNameDraft(), u"");
    EXPECT_FALSE(window->isActive());

    // The main window has come in front of it just there.
    const QRect frame = other.window().frame;
    xdotool({u"mousemove"_s, QString::number(frame.center().x()), QString::number(frame.center().y()), u"click"_s,
             u"1"_s, u"type"_s, u"total 17\n"_s});
    EXPECT_EQ(app.model->naming()->newTaskNameDraft(), u"");
    EXPECT_TRUE(window->isActive());

    windows.openTaskLibrary();
    waitUntil([this] { return window->isActive(); });
    waitUntil([] { return !UserHands::shared().areKeysDropped(); });
    xdotool({u"type"_s, u"Totals"_s});
    press(u"Return"_s);
    waitUntil([this] { return !app.model->activity()->isAwaitingTaskName(); });
    app.waitForRest();
    EXPECT_EQ(app.model->tasks().records().at(0).title, u"Totals");

    makeItsWay([this] { window->close(); });
    app.model->notices()->post(u"Capture Stopped"_s, u"The disk is full."_s);
    waitFor(u"The disk is full."_s);
    waitUntil([this] { return window->isExposed(); });
    typeIntoColumn(u"total 17"_s);
    EXPECT_TRUE(app.model->notices()->isShown());

    // What the user has called asks them at once, wherever they are.
    app.model->notices()->askToFinishEdits(u"Recording must wait."_s, [] {});
    waitUntil([this] { return window->isActive(); });
    waitFor(u"Recording must wait."_s);
}

TEST_F(WorkbenchDesktopTest, AMessageLeavesTheKeyboardToTheWindowThatTheUserHasJustCalled) {
    restingPlace([this] { return window->contentItem(); });
    runPendingEvents();  // with its first picture it comes to the front once more
    window->showMinimized();
    waitUntil([this] { return !isInSight(*window); });
    const auto tellWindowManager = [](const char* signal) {
        run(u"sh"_s, {u"-c"_s,
                      u"for process in $(pidof openbox); do "
                      "grep -qzx \"PRIVATE_DESKTOP=$PRIVATE_DESKTOP\" /proc/$process/environ && kill -$0 $process; "
                      "done; true"_s,
                      QString::fromLatin1(signal)});
    };
    tellWindowManager("STOP");  // as busy as can be
    windows.openTaskLibrary();
    app.model->notices()->post(u"Not Saved"_s, u"Something failed."_s);
    waitFor(u"Something failed."_s);
    runPendingEvents();
    tellWindowManager("CONT");
    const RunningApplications applications;
    waitUntil([&] {
        const auto front = applications.frontmost();
        return front && front->processIdentifier == QCoreApplication::applicationPid();
    });
    answerNotice();
}

TEST_F(WorkbenchDesktopTest, WhatShowsItselfWaitsWhileTheUserTypesOrDrags) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    waitFor(u"Name this workflow"_s);
    press(u"a"_s);
    waitUntil([] { return UserHands::shared().areBusy(); });
    app.model->notices()->post(u"Capture Stopped"_s, u"The disk is full."_s);
    xdotool({u"type"_s, u"bc"_s});
    waitUntil([this] { return app.model->naming()->newTaskNameDraft() == u"abc"; });
    EXPECT_FALSE(find(window->contentItem(), u"The disk is full."_s));
    waitFor(u"The disk is full."_s);
    press(u"Return"_s);  // was on its way when the message came
    answerNotice();
    EXPECT_TRUE(app.model->activity()->isAwaitingTaskName());

    click(u"Name this workflow"_s);
    xdotool({u"mousedown"_s, u"1"_s});
    waitUntil([] { return UserHands::shared().areBusy(); });
    app.model->notices()->post(u"Capture Stopped"_s, u"The disk is full."_s);
    runPendingEvents();
    EXPECT_FALSE(find(window->contentItem(), u"The disk is full."_s));
    xdotool({u"mouseup"_s, u"1"_s});
    waitFor(u"The disk is full."_s);
}

TEST_F(WorkbenchDesktopTest, ComesBackWithTheVersionJustSavedAlsoWhenItIsKilledThen) {
    record({u"Weekly"_s});
    WorkbenchSelection& selection = *app.model->selection();
    const QUuid first = selection.shownTaskID();
    bool isSaved = false;
    const QObject watcher;
    QObject::connect(app.model->revisions(), &RevisionFlow::revised, &watcher, [&] {
        isSaved = true;
        const QUuid version = selection.shownTaskID();
        EXPECT_NE(version, first);
        selection.select({});
        const WorkbenchMemory next(*app.model);
        EXPECT_EQ(selection.shownTaskID(), version);
    });
    app.model->revisions()->renameTask(first, u"Report"_s);
    waitUntil([&] { return isSaved; });
    app.waitForRest();
}

TEST_F(WorkbenchDesktopTest, TheIntroductionTakesTheUsualKeys) {
    bool quits = false;
    const QObject watcher;
    QObject::connect(app.model.get(), &AppModel::readyToQuit, &watcher, [&] { quits = true; });
    const auto opened = [this] {
        windows.openIntroduction();
        waitUntil([this] { return QGuiApplication::focusWindow() && QGuiApplication::focusWindow() != window; });
        return QGuiApplication::focusWindow();
    };
    const QWindow* introduction = opened();
    press(u"ctrl+w"_s);
    waitUntil([&] { return !introduction->isVisible(); });
    EXPECT_TRUE(window->isVisible());
    opened();
    press(u"ctrl+q"_s);
    waitUntil([&] { return quits; });
}

TEST_F(WorkbenchDesktopTest, QuitsByKeyboardAlsoFromASheet) {
    bool quits = false;
    const QObject watcher;
    QObject::connect(app.model.get(), &AppModel::readyToQuit, &watcher, [&] { quits = true; });
    app.model->notices()->post(u"Not Saved"_s, u"The disk is full."_s);
    waitFor(u"The disk is full."_s);
    waitUntil([] { return !UserHands::shared().areKeysDropped(); });
    press(u"ctrl+w"_s);
    press(u"ctrl+q"_s);
    waitUntil([&] { return quits; });
    EXPECT_TRUE(window->isVisible());
}

TEST_F(WorkbenchDesktopTest, ClosesAPictureByKeyboardBeforeTheWindow) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->setNewTaskNameDraft(u"Report"_s);
    app.model->naming()->confirmNewTaskName();
    app.waitForRest();
    const auto sheets = [this] { return window->property("sheetCount").toInt(); };
    click(u"Key step 1, 0:01 after the session began"_s);
    waitUntil([&] { return sheets() == 1; });
    press(u"ctrl+w"_s);
    waitUntil([&] { return sheets() == 0; });
    EXPECT_TRUE(window->isVisible());
    press(u"ctrl+w"_s);
    waitUntil([this] { return !window->isVisible(); });
}

TEST_F(WorkbenchDesktopTest, TextFieldsHaveTheUsualMenu) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    waitFor(u"Name this workflow"_s);
    xdotool({u"type"_s, u"abc"_s});
    const QString& draft = app.model->naming()->newTaskNameDraft();
    waitUntil([&] { return draft == u"abc"; });
    const QQuickItem* field = window->activeFocusItem();
    for (const auto& command : {u"Select All"_s, u"Cut"_s, u"Paste"_s}) {
        click([&] { return field; }, 3);
        waitFor(command);
        click(command);
        waitUntil([&] { return !find(window->contentItem(), command); });
        EXPECT_EQ(draft, command == u"Cut" ? u""_s : u"abc"_s);
    }
}

TEST_F(WorkbenchDesktopTest, ManyUnfinishedRecordingsLeaveRoomForTheLibrary) {
    for (int i = 0; i < 15; ++i) runAsync(app.model->unfinishedRecordings()->save(app.recorded(), {}));
    runAsync(app.model->unfinishedRecordings()->refreshPendingTranscriptions());
    waitFor(u"Continue"_s);
    const QQuickItem* recordings = around(find(window->contentItem(), u"Continue"_s), "contentHeight");
    EXPECT_GT(recordings->property("contentHeight").toDouble(), window->height() / 2.0);
    EXPECT_LT(recordings->height(), window->height() / 4.0);
    waitUntil([&] { return recordings->parentItem()->height() > recordings->height(); });  // it unfolds
    click(u"Continue"_s);
    waitFor(u"Name this workflow"_s);
}

TEST_F(WorkbenchDesktopTest, UnfinishedRecordingsMoveNoPageWhileAWorkBundleIsMade) {
    runAsync(app.model->unfinishedRecordings()->save(app.recorded(), {}));
    runAsync(app.model->unfinishedRecordings()->refreshPendingTranscriptions());
    waitFor(u"Continue"_s);
    const QQuickItem* banner = around(find(window->contentItem(), u"Continue"_s), "isShown");
    const Activity& activity = *app.model->activity();
    std::set<bool> isShown;
    const QObject watcher;
    QObject::connect(&activity, &Activity::changed, &watcher, [&] {
        if (activity.isPackaging()) isShown.insert(banner->property("isShown").toBool());
    });
    record({u"Report"_s});
    EXPECT_EQ(isShown, std::set{true});
}

TEST_F(WorkbenchDesktopTest, EachPageOfTheSettingsBeginsAtItsTop) {
    using Section = OrvelWorkbenchNavigation::OrvelSettingsSection;
    window->resize(window->minimumSize());
    windows.navigation().showApiKeyField();
    waitFor(u"Your Model"_s);
    const QQuickItem* page = around(find(window->contentItem(), u"Your Model"_s), "contentY");
    waitUntil([&] { return page->property("contentY").toDouble() > 0; });
    windows.navigation().showSettings(Section::Permissions);
    waitFor(u"Capture Access"_s);
    waitUntil([&] { return page->property("contentHeight").toDouble() > page->height(); });
    EXPECT_EQ(page->property("contentY").toDouble(), 0);
}

/// The desktop may draw the window anew for its title, and miss what the window draws meanwhile.
TEST_F(WorkbenchDesktopTest, ChangesItsTitleAfterThePage) {
    waitFor(u"Show Pemble a New Task"_s);
    windows.navigation().showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::General);
    EXPECT_EQ(window->title(), u"Work Bundles — Pemble"_s);
    waitUntil([this] { return window->title() == u"General — Pemble"; });
}

TEST_F(WorkbenchDesktopTest, TextsFollowTheCharacter) {
    waitFor(u"Show Pemble a New Task"_s);
    press(u"ctrl+comma"_s);
    click(u"Irvessa"_s);
    waitFor(u"Choose Your Digital Intern"_s);
    waitUntil([this] { return window->title() == u"Character — Irvessa"; });
    click(u"Back to Work Bundles"_s);
    waitFor(u"Show Irvessa a New Task"_s);
    EXPECT_EQ(window->title(), u"Work Bundles — Irvessa"_s);
}

namespace {

class FullWorkbenchDesktopTest : public WorkbenchDesktopTest {
  protected:
    FullWorkbenchDesktopTest() : WorkbenchDesktopTest(20) {}
    QUuid selected() const { return app.model->selection()->selectedTaskID().value_or(QUuid()); }
};

}  // namespace

TEST_F(FullWorkbenchDesktopTest, AClickReachesTheRowUnderThePointer) {
    click(u"Task 2"_s);
    waitUntil([this] { return selected() == taskID(2); });
    press(u"End"_s);
    waitUntil([this] { return selected() == taskID(20); });
    click(u"Task 18"_s);
    waitUntil([this] { return selected() == taskID(18); });
    click(u"Task 17"_s, 3);
    waitUntil([this] { return selected() == taskID(17); });
    click(u"Pin to Top"_s);
    waitUntil([this] { return app.model->tasks().layout().pinnedTaskIDs == std::vector{taskID(17)}; });

    const auto pin = [this] {
        QAccessibleInterface* button = read(QAccessible::Button, u"Unpin"_s);
        return button ? qobject_cast<QQuickItem*>(button->object()) : nullptr;
    };
    restingPlace(pin);  // the row slides to the top, out of sight
    press(u"Home"_s);
    click(pin);
    waitUntil([this] { return app.model->tasks().layout().pinnedTaskIDs.empty(); });
}

TEST_F(FullWorkbenchDesktopTest, ANameOutlivesThatItsRowIsScrolledAway) {
    const auto& tasks = app.model->tasks().records();
    const auto isGiven = [&](const QString& name) {
        return std::ranges::count(tasks, name, &VantleTaskRecord::title) == 1;
    };
    const auto beginRenaming = [this](const QString& task, const QString& typed) {
        click(task);
        waitUntil([&] { return selected() == app.model->tasks().records().front().id; });
        pressByScreenReader(QAccessible::Button, u"Rename"_s);
        waitUntil([this] { return read(QAccessible::EditableText, u"Rename task"_s); });
        xdotool({u"type"_s, typed});
        waitFor(typed);
    };
    record({u"Old"_s});
    beginRenaming(u"Old"_s, u"Report"_s);
    app.model->activity()->set(&Activity::State::hasActiveJobs, true);
    click(u"Task 1"_s);
    waitFor(u"New name not saved yet"_s);
    press(u"End"_s);
    waitUntil([this] { return !find(window->contentItem(), u"Report"_s); });
    app.model->activity()->set(&Activity::State::hasActiveJobs, false);
    waitUntil([&] { return isGiven(u"Report"_s); });
    app.waitForRest();

    // Half typed
    press(u"Home"_s);
    beginRenaming(u"Report"_s, u"Week"_s);
    restingPlace([this] { return find(window->contentItem(), u"Task 1"_s); });
    waitUntil([this] {
        xdotool({u"click"_s, u"5"_s});
        return !find(window->contentItem(), u"Task 1"_s);
    });
    xdotool({u"type"_s, u"ly"_s});
    press(u"Return"_s);
    waitUntil([&] { return isGiven(u"Weekly"_s); });
    app.waitForRest();
}

TEST_F(FullWorkbenchDesktopTest, ATaskIsDraggedToWhereItIsDropped) {
    const auto middleOf = [this](const QString& task) {
        return restingPlace([=, this] { return find(window->contentItem(), task); }).toPoint();
    };
    const auto drag = [](QPoint from, QPoint to, const std::function<void()>& meanwhile) {
        xdotool({u"mousemove"_s, QString::number(from.x()), QString::number(from.y()), u"mousedown"_s, u"1"_s});
        meanwhile();
        for (const int rest : {20, 0})
            xdotool({u"mousemove"_s, QString::number(to.x()), QString::number(to.y() - rest)});
        xdotool({u"mouseup"_s, u"1"_s});
    };
    const auto first = [this](std::size_t count) {
        std::vector<uint> numbers;
        for (std::size_t i = 0; i < count; ++i) numbers.push_back(app.model->tasks().records()[i].id.data1);
        return numbers;
    };
    const QPoint second = middleOf(u"Task 2"_s);
    const QPoint fourth = middleOf(u"Task 4"_s) + QPoint(0, 20);
    drag(second, fourth, [] {});
    waitUntil([&] { return first(4) == std::vector<uint>{1, 3, 4, 2}; });

    // Another row comes under the pointer.
    drag(middleOf(u"Task 3"_s), fourth, [this] {
        waitUntil([this] { return selected() == taskID(3); });
        app.model->jobs()->saveBackgroundJob({.id = taskID(99), .phase = BackgroundWorkJob::Phase::failed});
    });
    click(u"Task 1"_s);
    waitUntil([this] { return selected() == taskID(1); });
    EXPECT_EQ(first(4), (std::vector<uint>{1, 3, 4, 2}));
}

TEST_F(FullWorkbenchDesktopTest, ComesBackAsTheUserHasLeftIt) {
    click(u"Task 2"_s);
    waitUntil([this] { return selected() == taskID(2); });
    const QRect place(320, 180, 1100, 680);
    const QRect screen = window->screen()->availableGeometry();
    bool isMoved = false;
    bool isResized = false;
    QObject::connect(window, &QWindow::yChanged, [&] { isMoved = true; });
    QObject::connect(window, &QWindow::heightChanged, [&] { isResized = true; });
    window->setGeometry(place);
    waitUntil([&] { return isMoved && isResized; });
    app.quit();

    app.model->selection()->select({});
    WorkbenchMemory memory(*app.model);
    EXPECT_EQ(selected(), taskID(2));
    QWindow next;
    memory.restore(next);
    EXPECT_EQ(next.framePosition(), window->framePosition());
    EXPECT_EQ(next.size(), place.size());

    // All of it is seen on a smaller screen than it was left on.
    app.settings().set(u"brivanta.workbench.v1"_s,
                       QByteArray(R"({"x": 900, "y": 700, "width": 1100, "height": 5000, "isMaximized": false})"));
    QWindow tall;
    WorkbenchMemory(*app.model).restore(tall);
    EXPECT_TRUE(screen.contains(QRect(tall.framePosition(), tall.size() + QSize(0, 30))));

    app.settings().remove(u"brivanta.workbench.v1"_s);
    QWindow first;
    first.resize(1280, 760);
    WorkbenchMemory(*app.model).restore(first);
    const QRect titled(first.framePosition(), first.size() + QSize(0, 40));
    EXPECT_EQ(titled.center(), screen.center()) << "the window manager could put it into a corner";

    const QPoint frame = next.framePosition();
    next.show();
    waitUntil([&] { return next.isActive(); });
    for (int i = 0; i < 3; ++i) {
        next.close();
        next.show();
        waitUntil([&] { return next.isActive(); });
    }
    waitUntil([&] { return next.framePosition() == frame; });
}

TEST_F(FullWorkbenchDesktopTest, FillsTheScreenAgainAfterARecordingAndWhenItWasClosed) {
    const QRect place(320, 180, 1100, 680);
    window->setGeometry(place);
    waitUntil(
        [&] { return app.settings().value<QByteArray>(u"brivanta.workbench.v1"_s).value_or("").contains("1100"); });
    const QPoint frame = window->framePosition();
    window->showMaximized();
    const auto fillsScreen = [&] {
        return isInSight(*window) && window->isActive() && window->windowStates() == Qt::WindowMaximized &&
               window->width() > 1900 && window->x() < 10;
    };
    waitUntil(fillsScreen);

    windows.makeWay();
    waitUntil([&] { return !isInSight(*window); });
    windows.openTaskLibrary();
    waitUntil(fillsScreen);
    window->close();
    const RunningApplications applications;
    waitUntil([&] {
        return std::ranges::none_of(applications.windows(), [&](const auto& one) { return one.id == window->winId(); });
    });
    windows.openTaskLibrary();
    waitUntil(fillsScreen);

    window->showNormal();
    waitUntil([&] { return window->size() == place.size() && window->framePosition() == frame; });
}

TEST_F(FullWorkbenchDesktopTest, MenusOpenByKeyboardAndGiveItBack) {
    const QQuickItem* used = window->activeFocusItem();
    ASSERT_TRUE(used);
    press(u"F10"_s);
    waitFor(u"Quit Pemble"_s);
    press(u"Right"_s);
    waitFor(u"Close Window"_s);
    press(u"Escape"_s);
    waitUntil([&] { return window->activeFocusItem() == used && !find(window->contentItem(), u"Close Window"_s); });
    press(u"alt+f"_s);
    waitFor(u"Close Window"_s);
    press(u"Up"_s);
    press(u"Return"_s);
    waitUntil([this] { return !window->isVisible(); });
}

TEST_F(FullWorkbenchDesktopTest, MenusOpenWithEachClickOnTheirTitle) {
    const QQuickItem* used = window->activeFocusItem();
    const auto isOpen = [this] { return find(window->contentItem(), u"Close Window"_s) != nullptr; };
    const auto isClosed = [&] { return !isOpen() && window->activeFocusItem() == used; };
    for (int i = 0; i < 3; ++i) {
        click(u"File"_s);
        waitUntil(isOpen);
        press(u"Escape"_s);
        waitUntil(isClosed);
    }
    click(u"File"_s);
    waitUntil(isOpen);
    click(u"File"_s);
    waitUntil(isClosed);

    QAccessible::setActive(true);
    pressByScreenReader(QAccessible::MenuItem, u"File"_s);
    waitUntil([this] { return read(QAccessible::MenuItem, u"Close Window"_s); });
    pressByScreenReader(QAccessible::MenuItem, u"Close Window"_s);
    waitUntil([this] { return !window->isVisible(); });
}

TEST_F(FullWorkbenchDesktopTest, AScreenReaderReadsTheRowsInTheirOrderAndPressesThem) {
    QAccessible::setActive(true);
    waitUntil([this] { return app.model->activity()->canMutateTaskLibraryStructure(); });
    app.model->library()->toggleTaskPinned(taskID(3));
    const auto titles = [this] {
        const QAccessibleInterface* list = read(QAccessible::List, u"Work Bundles"_s);
        QStringList titles;
        for (int i = 0; list && i < list->childCount(); ++i) {
            const QAccessibleInterface* row = list->child(i);
            if (!row->state().invisible) titles.append(row->text(QAccessible::Name));
        }
        return titles;
    };
    waitUntil([&] { return titles().mid(0, 4) == QStringList{u"Task 3"_s, u"Task 1"_s, u"Task 2"_s, u"Task 4"_s}; });
    pressByScreenReader(QAccessible::ListItem, u"Task 2"_s);
    waitUntil([this] { return selected() == taskID(2); });
    press(u"Down"_s);
    waitUntil([this] { return read(QAccessible::ListItem, u"Task 4"_s)->state().focused; });
    press(u"Menu"_s);
    waitUntil([this] { return read(QAccessible::PopupMenu, u"Task 4"_s); });
    press(u"Escape"_s);

    // After a deletion the keyboard is at the next one, which is not selected.
    for (const auto& [key, next] : {std::pair(u"space"_s, 5U), std::pair(u"Return"_s, 6U)}) {
        app.waitForRest();
        app.model->library()->requestSelectedDeletion();
        app.model->library()->deleteSelectedTasks();
        waitUntil([&] {
            return selected().isNull() && read(QAccessible::ListItem, u"Task %1"_s.arg(next))->state().focused;
        });
        press(key);
        waitUntil([&] { return selected() == taskID(next); });
    }
    pressByScreenReader(QAccessible::Button, u"Settings"_s);
    waitFor(u"Back to Work Bundles"_s);
}

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    const QApplication application(argc, argv);
    const AgentPrograms agents;
    return RUN_ALL_TESTS();
}
