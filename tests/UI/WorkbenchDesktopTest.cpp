#include "Support/TestApplication.h"
#include "UI/Windows.h"

#include <QGuiApplication>
#include <QProcess>
#include <QQuickItem>
#include <QQuickWindow>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

/// The main window over the whole application, used by mouse and keyboard.
class WorkbenchDesktopTest : public testing::Test {
  protected:
    WorkbenchDesktopTest() {
        windows.openTaskLibrary();
        window = qobject_cast<QQuickWindow*>(QGuiApplication::topLevelWindows().value(0));
        waitUntil([this] { return window->isActive(); });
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
    void waitFor(const QString& text) const {
        waitUntil([&] { return find(window->contentItem(), text); });
    }

    static void xdotool(const QStringList& arguments) {
        QProcess process;
        process.start(u"xdotool"_s, arguments);
        waitUntil([&] { return process.state() == QProcess::NotRunning; });
    }
    void click(const QString& text) const {
        waitFor(text);
        QQuickItem* item = find(window->contentItem(), text);
        const QPoint place = item->mapToGlobal(QPointF(item->width() / 2, item->height() / 2)).toPoint();
        xdotool({u"mousemove"_s, QString::number(place.x()), QString::number(place.y()), u"click"_s, u"1"_s});
    }

    const TemporaryFolder home;
    TestApplication app{home};
    Windows windows{*app.model};
    QQuickWindow* window = nullptr;
};

}  // namespace

TEST_F(WorkbenchDesktopTest, ARecordingBecomesATaskThatCanBeDeleted) {
    app.model->shortcut()->setGlobalShortcut(AppShortcut{15, AppShortcut::control, u"R"_s});
    click(u"Show Pemble a New Task"_s);
    waitUntil([this] { return app.model->activity()->isRecording() && window->visibility() == QWindow::Minimized; });
    app.model->recording()->toggleSession();
    waitUntil([this] { return app.model->activity()->isAwaitingTaskName() && window->isActive(); });
    EXPECT_EQ(window->visibility(), QWindow::Windowed);

    // The files of this recording exist only for the test's equipment, which the application notices.
    waitFor(u"Recording Preserved; Resume Point Not Saved"_s);
    xdotool({u"key"_s, u"Return"_s});
    waitUntil([this] { return !app.model->notices()->isShown(); });

    const QString name = u"Report & <b>plan</b>"_s;
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->setNewTaskNameDraft(name);
    app.model->naming()->confirmNewTaskName();
    waitFor(u"Show in File Manager"_s);
    waitUntil([this] { return app.model->activity()->canMutateTaskLibraryStructure(); });

    click(name);
    xdotool({u"key"_s, u"Menu"_s});
    click(u"Rename"_s);
    waitFor(u"Change This Workflow's Name"_s);
    xdotool({u"type"_s, u"Report"_s});
    xdotool({u"key"_s, u"Return"_s});
    waitUntil([this] { return app.model->tasks().records().size() == 2; });
    waitUntil([this] { return app.model->activity()->canMutateTaskLibraryStructure(); });
    EXPECT_EQ(app.model->tasks().records()[0].title, u"Report");

    xdotool({u"key"_s, u"Delete"_s});
    waitFor(u"Move to Trash"_s);
    xdotool({u"key"_s, u"Return"_s});
    waitUntil([this] { return app.model->tasks().records().size() == 1; });
    waitUntil([this] { return app.model->activity()->canMutateTaskLibraryStructure(); });
    click(name);
    xdotool({u"key"_s, u"Delete"_s});
    waitFor(u"Move to Trash"_s);
    xdotool({u"key"_s, u"Return"_s});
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

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    const QGuiApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
