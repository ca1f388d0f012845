#include "Platform/ClipboardReader.h"
#include "Support/AgentPrograms.h"
#include "Support/Copier.h"
#include "Support/TestApplication.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Kind = VantleClipboardDeliveryState::Kind;

namespace {

/// A task of the library, handed to real programs.
class DeliveryFlowTest : public testing::Test {
  protected:
    static void SetUpTestSuite() { agents = std::make_unique<AgentPrograms>(); }
    static void TearDownTestSuite() { agents.reset(); }

    DeliveryFlowTest() {
        first = makeTask(u"First"_s);
        task = makeTask(u"Second"_s);
    }
    QUuid makeTask(const QString& name) {
        app.model->naming()->handleCompletedCapture(app.narrated());
        app.model->naming()->setNewTaskNameDraft(name);
        app.model->naming()->confirmNewTaskName();
        app.waitForRest();
        waitFor(Kind::qualified);
        return app.model->selection()->shownTaskID();
    }

    Kind state() const { return delivery.clipboardDeliveryState().kind; }
    void waitFor(Kind kind) const {
        try {
            waitUntil([&] { return state() == kind && !delivery.isDispatching(); });
        } catch (const std::runtime_error&) {
            ADD_FAILURE() << "is " << int(state()) << ": " << delivery.dispatchMessage().toStdString() << ", "
                          << delivery.clipboardDeliveryState().detail.toStdString();
        }
    }
    QString zip() const { return app.model->tasks().zipPath(task).value(); }
    /// What any other program would paste; empty when there is nothing.
    static QString clipboard() { return ClipboardReader(5s).text().value_or(QString()); }

    static inline std::unique_ptr<AgentPrograms> agents;
    const TemporaryFolder home;
    TestApplication app{home};
    DeliveryFlow& delivery = *app.model->delivery();
    const RunningApplications applications;
    QUuid first, task;
};

}  // namespace

TEST_F(DeliveryFlowTest, TheAgentGetsTheRequestForTheRightFile) {
    for (const bool isRunning : {false, true}) {
        EXPECT_EQ(applications.windowOf(u"chatgpt"_s).has_value(), isRunning);
        delivery.beginManualDelivery(task, u"openai.codex"_s);
        waitFor(Kind::ready);
        EXPECT_EQ(delivery.dispatchMessage(),
                  u"Codex / ChatGPT is open. Click its input, then press ⌘V. Review it and send it yourself."_s);
        EXPECT_EQ(applications.frontmost().value().bundleIdentifier, u"chatgpt"_s);
        const QString before = agents->pasted(applications);
        run(u"xdotool"_s, {u"key"_s, u"ctrl+v"_s});
        waitUntil([&] { return agents->pasted(applications) != before; });
        EXPECT_TRUE(agents->pasted(applications).endsWith(u"工作包："_s + zip()));
        EXPECT_EQ(agents->pasted(applications), before + clipboard());
    }
}

TEST_F(DeliveryFlowTest, TheRequestLeavesTheClipboardWhenItIsNoLongerWanted) {
    struct Case {
        const char* what;
        std::function<void()> happens;
        Kind state;
    };
    const Case cases[] = {
        {"another task is selected", [&] { app.model->selection()->selectOnly(first); }, Kind::qualified},
        {"the user cancels", [&] { delivery.cancelManualDelivery(task); }, Kind::qualified},
        {"its page can't be delivered now", [&] { delivery.updateDeliveryAvailability(task, true); }, Kind::qualified},
        {"its file becomes another one", [&] { QFile::rename(zip(), zip() + u"2"_s); }, Kind::sourceChanged},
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
        EXPECT_TRUE(clipboard().endsWith(zip()));
        happens();
        waitFor(stateAfter);
        EXPECT_EQ(clipboard(), QString());

        if (stateAfter != Kind::sourceChanged) continue;
        delivery.copyDispatchRequest(task);
        EXPECT_EQ(state(), Kind::sourceChanged) << "it has to be looked at first";
        app.model->selection()->select({});
        QFile::rename(zip() + u"2"_s, zip());
    }
}

TEST_F(DeliveryFlowTest, TheClipboardIsTheUsers) {
    const auto copy = [](const QString& text) {
        return std::make_unique<Copier>(QStringList{u"text/plain;charset=utf-8"_s, text});
    };
    delivery.copyDispatchRequest(task);
    waitFor(Kind::ready);
    {
        const auto manager = copy(clipboard());
        EXPECT_THROW(waitUntil([&] { return state() != Kind::ready; }, 1500ms), std::runtime_error)
            << "whoever keeps the request, it can be pasted";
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
    EXPECT_TRUE(applications.windowOf(u"cursor"_s));
}

TEST_F(DeliveryFlowTest, AnAgentThatIsGoneOrRefusesGetsNothing) {
    agents->uninstall(u"claude-desktop"_s);
    delivery.beginManualDelivery(task, u"anthropic.claude"_s);
    waitFor(Kind::qualified);
    EXPECT_EQ(delivery.dispatchMessage(), u"This app was not found. Refresh or add it again."_s);
    EXPECT_EQ(clipboard(), QString());
}

TEST_F(DeliveryFlowTest, ATaskWithoutNarrationIsOnlyCopiedWhenTheUserAgrees) {
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->confirmNewTaskName();
    app.waitForRest();
    waitFor(Kind::qualified);
    const QUuid silent = app.model->selection()->shownTaskID();
    for (const bool copies : {false, true}) {
        delivery.copyDispatchRequest(silent);
        waitUntil([&] { return delivery.isConfirmingNoNarrationCopy(); });
        EXPECT_EQ(clipboard(), QString());
        delivery.answerNoNarrationCopy(copies);
        waitFor(copies ? Kind::ready : Kind::qualified);
        EXPECT_EQ(clipboard().isEmpty(), !copies);
    }
}
