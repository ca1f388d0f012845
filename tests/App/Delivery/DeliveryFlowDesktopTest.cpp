#include "Bundle/Build/VantleBundleBuilder.h"
#include "Platform/ClipboardReader.h"
#include "Support/AgentPrograms.h"
#include "Support/ClipboardManager.h"
#include "Support/Copier.h"
#include "Support/Demonstration.h"
#include "Support/FakeClock.h"
#include "Support/TestApplication.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Kind = VantleClipboardDeliveryState::Kind;

namespace {

/// A task of the library, handed to real programs.
class DeliveryFlowTest : public testing::Test {
  protected:
    /// The agents of another test may have copied something.
    DeliveryFlowTest() { Clipboard().write({}); }

    static void SetUpTestSuite() { agents = std::make_unique<AgentPrograms>(); }
    static void TearDownTestSuite() { agents.reset(); }

    /// A task that lies in the library when the application starts; without a narration it asks before it is copied.
    QUuid recordTask(const QString& narration) const {
        Demonstration recording(home, u"Stock report"_s, u"en_GB"_s);
        if (!narration.isEmpty()) recording.say(narration);
        recording.lookAt({.application = u"Calc"_s, .bundleIdentifier = u"calc"_s, .title = u"Stock.ods"_s});
        recording.press(u"paste"_s);
        SystemClock clock;
        TaskLibraryStore library(clock, home.path("Orvel Rududizir/Task Library"));
        const auto bundle = VantleBundleBuilder(clock, home.makeFolder("temporary")).build(recording.finish());
        return runAsync(library.saveBuiltBundle(bundle, u"Stock"_s, VantleTaskTitleOrigin::userProvided, {})).id;
    }

    Kind state() const { return delivery.clipboardDeliveryState().kind; }
    void waitFor(Kind kind, std::source_location caller = std::source_location::current()) const {
        waitUntil([&] { return state() == kind && !delivery.isDispatching(); }, caller);
    }
    QString zip() const { return app.model->tasks().zipPath(task).value(); }
    /// What any other program would paste; empty when there is nothing.
    /// Empty at once when there is nothing; who has copied something may answer late on a busy machine.
    static QString clipboard() { return ClipboardReader(60s, {}).text().value_or(QString()); }

    static inline std::unique_ptr<AgentPrograms> agents;
    const TemporaryFolder home;
    const QUuid first = recordTask(u"Every morning I need the number of open orders in the stock report."_s);
    const QUuid task = recordTask(u"Every evening I need the number of closed orders in the stock report."_s);
    const QUuid silent = recordTask({});
    TestApplication app{home};
    DeliveryFlow& delivery = *app.model->delivery();
    const RunningApplications applications;
};

}  // namespace

TEST_F(DeliveryFlowTest, TheAgentGetsTheRequestForTheRightFile) {
    app.model->selection()->selectOnly(task);
    for (const bool isRunning : {false, true}) {
        EXPECT_EQ(AgentPrograms::windowOf(applications, u"chatgpt"_s).has_value(), isRunning);
        delivery.beginManualDelivery(task, u"openai.codex"_s);
        waitFor(Kind::ready);
        EXPECT_EQ(delivery.dispatchMessage(),
                  u"Codex / ChatGPT is open. Click its input, then press ⌘V. Review it and send it yourself."_s);
        EXPECT_EQ(applications.frontmost().value().bundleIdentifier, u"chatgpt"_s);
        EXPECT_TRUE(app.showsHint);
        run(u"xdotool"_s, {u"key"_s, u"ctrl+v"_s});
        waitUntil([&] { return !agents->pasted(applications).isEmpty(); });
        EXPECT_TRUE(agents->pasted(applications).endsWith(u"工作包："_s + zip()));
        EXPECT_EQ(agents->pasted(applications), clipboard());
        waitUntil([&] { return !app.showsHint; });
        run(u"xdotool"_s, {u"key"_s, u"ctrl+a"_s, u"Delete"_s});
        waitUntil([&] { return agents->pasted(applications).isEmpty(); });
    }
}

TEST_F(DeliveryFlowTest, TheRequestLeavesTheClipboardWhenItIsNoLongerWanted) {
    struct Case {
        const char* what;
        std::function<void()> happens;
        Kind state;
    };
    const QString path = zip();
    const Case cases[] = {
        {"another task is selected", [&] { app.model->selection()->selectOnly(first); }, Kind::qualified},
        {"the user cancels", [&] { delivery.cancelManualDelivery(task); }, Kind::qualified},
        {"its page can't be delivered now",
         [&] {
             delivery.updateDeliveryAvailability(task, true);
             delivery.copyDispatchRequest(task);
         },
         Kind::qualified},
        {"its file becomes another one", [&] { QFile::rename(path, path + u"2"_s); }, Kind::sourceChanged},
        {"it is deleted",
         [&] {
             app.model->library()->requestTaskDeletion(task);
             app.model->library()->deleteSelectedTasks();
         },
         Kind::idle},
    };
    for (const auto& [what, happens, stateAfter] : cases) {
        SCOPED_TRACE(what);
        app.model->selection()->selectOnly(task);
        delivery.updateDeliveryAvailability(task, false);
        delivery.copyDispatchRequest(task);
        waitFor(Kind::ready);
        EXPECT_TRUE(clipboard().endsWith(path));
        happens();
        waitFor(stateAfter);
        EXPECT_EQ(clipboard(), QString());

        if (stateAfter != Kind::sourceChanged) continue;
        delivery.copyDispatchRequest(task);
        EXPECT_EQ(state(), Kind::sourceChanged) << "it has to be looked at first";
        QFile::rename(path + u"2"_s, path);
        app.model->selection()->chooseOnly(task);
        waitFor(Kind::qualified);
    }
}

TEST_F(DeliveryFlowTest, TheRequestCanBePastedAfterTheApplicationHasEnded) {
    ClipboardManager manager;
    app.model->selection()->selectOnly(task);
    delivery.copyDispatchRequest(task);
    waitFor(Kind::ready);
    const QString request = clipboard();
    app.quit();
    delivery.updateDeliveryAvailability(task, true);  // as its page does while nothing new may begin
    app.model.reset();
    EXPECT_EQ(manager.keptText(), request);
}

TEST_F(DeliveryFlowTest, AChangedFileIsCheckedAgainWhenTheUserComesBackFromARecording) {
    app.model->selection()->selectOnly(task);
    delivery.copyDispatchRequest(task);
    waitFor(Kind::ready);
    const QString path = zip();
    QFile::rename(path, path + u"2"_s);
    waitFor(Kind::sourceChanged);
    QFile::rename(path + u"2"_s, path);
    app.model->selection()->showPackagingPreview({});
    EXPECT_EQ(state(), Kind::sourceChanged);
    app.model->selection()->chooseOnly(task);
    waitFor(Kind::qualified);
}

TEST_F(DeliveryFlowTest, TheClipboardIsTheUsers) {
    const auto copy = [](const QString& text) {
        return std::make_unique<Copier>(QStringList{u"text/plain;charset=utf-8"_s, text});
    };
    app.model->selection()->selectOnly(task);
    delivery.copyDispatchRequest(task);
    waitFor(Kind::ready);
    {
        const auto manager = copy(clipboard());
        manager->hang();
        EXPECT_THROW(waitUntil([&] { return state() != Kind::ready; }, 1500ms), std::runtime_error)
            << "whoever keeps the request, it can be pasted, however long that takes on a busy computer";
        manager->goOn();
        const QString request = clipboard();
        const Copier lockScreen({u"x-kde-lockscreen"_s, u"empty"_s});
        EXPECT_THROW(waitUntil([&] { return state() != Kind::ready; }, 1500ms), std::runtime_error)
            << "it comes back when the screen is unlocked";
        const auto managerAgain = copy(request);
        QFile::rename(zip(), zip() + u"2"_s);
        waitFor(Kind::sourceChanged);
        EXPECT_EQ(clipboard(), QString());
    }
    app.model->selection()->selectOnly(first);
    waitFor(Kind::qualified);
    delivery.copyDispatchRequest(first);
    waitFor(Kind::ready);
    const auto user = copy(u"mine"_s);
    waitFor(Kind::replaced);
    EXPECT_EQ(clipboard(), u"mine"_s);

    // While the agent opens, too
    delivery.beginManualDelivery(first, u"cursor"_s);
    waitFor(Kind::replaced);
    EXPECT_EQ(clipboard(), u"mine"_s);
    EXPECT_TRUE(AgentPrograms::windowOf(applications, u"cursor"_s));
    EXPECT_FALSE(app.showsHint);
}

TEST_F(DeliveryFlowTest, NobodyIsToldToPasteWhatIsNoLongerThere) {
    app.model->selection()->selectOnly(task);
    delivery.beginManualDelivery(task, u"openai.codex"_s);
    waitFor(Kind::ready);
    EXPECT_TRUE(app.showsHint);
    const Copier user({u"text/plain"_s, u"something else"_s});
    waitFor(Kind::replaced);
    EXPECT_FALSE(app.showsHint);
}

TEST_F(DeliveryFlowTest, TheUserHearsOfAnAgentThatDoesNotOpen) {
    FakeClock clock;
    Notices notices;
    InstalledAgents all(clock, notices, app.settings());
    all.openInstalledAgent(u"anthropic.claude"_s);
    runPendingEvents();
    clock.advance(1min);
    waitUntil([&] { return all.openingAgentID().isEmpty(); });
    EXPECT_EQ(notices.title(), u"Could Not Open Claude");
}

TEST_F(DeliveryFlowTest, AnAgentThatIsGoneGetsNothing) {
    agents->uninstall(u"claude-desktop"_s);
    app.model->selection()->selectOnly(task);
    delivery.beginManualDelivery(task, u"anthropic.claude"_s);
    waitFor(Kind::qualified);
    EXPECT_EQ(delivery.dispatchMessage(), u"This app was not found. Refresh or add it again."_s);
    EXPECT_EQ(clipboard(), QString());
}

TEST_F(DeliveryFlowTest, ADamagedFileIsNotCopiedAndTheUserLearnsWhyEachTime) {
    app.model->selection()->selectOnly(task);
    waitFor(Kind::qualified);
    const QString path = zip();
    const QString copy = path + u"2"_s;
    QFile file(path);
    ASSERT_TRUE(QFile::rename(path, copy) && file.open(QFile::WriteOnly) && file.write("PK") == 2);
    file.close();
    for (int i = 0; i < 2; ++i) {
        delivery.copyDispatchRequest(task);
        EXPECT_EQ(delivery.dispatchMessage(), QString());
        waitFor(Kind::failed);
        EXPECT_TRUE(delivery.dispatchMessage().startsWith(u"Nothing was copied."_s));
        EXPECT_TRUE(delivery.clipboardDeliveryState().detail.startsWith(
            u"Work bundle validation failed: Its file is damaged."_s));
        EXPECT_EQ(clipboard(), QString());
    }
    ASSERT_TRUE(file.remove() && QFile::rename(copy, path));
    app.model->selection()->chooseOnly(task);
    waitFor(Kind::qualified);
}

TEST_F(DeliveryFlowTest, AnyInstalledApplicationCanBecomeAnAgent) {
    InstalledAgents& all = *app.model->agents();
    const auto entryOf = [&](const QString& name) {
        for (const QVariant& one : all.addableApplications()) {
            const auto application = one.value<AddableApplication>();
            if (application.name == name) return application.entryPath;
        }
        return QString();
    };
    EXPECT_EQ(entryOf(u"Cursor"_s), QString()) << "it is one already";
    const QString terminal = entryOf(u"XTerm"_s);
    ASSERT_TRUE(QFile::exists(terminal));
    all.addCustomApplication(terminal);
    EXPECT_EQ(entryOf(u"XTerm"_s), QString());
    EXPECT_THAT(all.all(),
                testing::Contains(testing::ResultOf(
                    [](const QVariant& agent) { return agent.value<InstalledAgent>().name(); }, u"XTerm"_s)));
}

TEST_F(DeliveryFlowTest, ATaskWithoutNarrationIsOnlyCopiedWhenTheUserAgrees) {
    app.model->selection()->selectOnly(silent);
    for (const bool copies : {false, true}) {
        delivery.copyDispatchRequest(silent);
        waitUntil([&] { return delivery.isConfirmingNoNarrationCopy(); });
        EXPECT_EQ(clipboard(), QString());
        delivery.answerNoNarrationCopy(copies);
        waitFor(copies ? Kind::ready : Kind::qualified);
        EXPECT_EQ(clipboard().isEmpty(), !copies);
    }
    delivery.copyDispatchRequest(silent);
    waitUntil([&] { return delivery.isConfirmingNoNarrationCopy(); });
    const Copier user({u"text/plain;charset=utf-8"_s, u"copied meanwhile"_s});
    delivery.answerNoNarrationCopy(true);
    waitFor(Kind::replaced);
    EXPECT_EQ(clipboard(), u"copied meanwhile"_s);
}
