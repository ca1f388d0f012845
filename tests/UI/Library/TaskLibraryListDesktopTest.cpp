#include "Support/LibraryTasks.h"
#include "Support/QmlWindow.h"
#include "Support/ScreenReaderUser.h"
#include "Support/TestApplication.h"
#include "UI/Library/TaskRow.h"
#include "UI/ListKeys.h"

using namespace Qt::StringLiterals;

namespace {

constexpr uint taskCount = 60;

/// "Task 1" and so on, the first one on top.
QString homeWithTasks(const TemporaryFolder& home) {
    SystemClock clock;
    TaskLibraryStore library(clock, home.path() + u"/Orvel Rududizir/Task Library"_s);
    for (uint number = taskCount; number >= 1; --number) {
        runAsync(library.saveBuiltBundle(builtBundle(home.path(), number), u"Task %1"_s.arg(number),
                                         VantleTaskTitleOrigin::userProvided, {}));
    }
    return home.path();
}

}  // namespace

TEST(TaskLibraryList, IsUsedByKeyboardWithoutSeeingIt) {
    const ScreenReaderUser user;
    const TemporaryFolder home;
    const TestApplication app(homeWithTasks(home));
    WorkbenchSelection& selection = *app.model->selection();
    selection.selectOnly(taskID(50));  // as after a start
    QmlWindow window("TaskLibraryList { objectName: 'list'; anchors.fill: parent; app: window.app; focus: true }",
                     {{u"app"_s, QVariant::fromValue(app.model.get())}});
    QQuickItem* const list = window.find(u"list"_s);
    const auto isInSight = [list] {
        const auto* const row = list->property("currentItem").value<QQuickItem*>();
        const double top = row->mapToItem(list, {0, 0}).y();
        return top >= 0 && top + row->height() <= list->height();
    };
    waitUntil(isInSight);
    user.hears();

    window.press(Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(user.hearsSoon(), QStringList{u"60 work bundles selected"_s});
    window.press(Qt::Key_Home);
    EXPECT_EQ(selection.shownTaskID(), taskID(1));
    EXPECT_EQ(user.hears(), QStringList()) << "the task itself is read";
    window.press(Qt::Key_Down, Qt::ShiftModifier);
    EXPECT_EQ(user.hearsSoon(), QStringList{u"2 work bundles selected"_s});
    user.reached();
    window.press(Qt::Key_Space, Qt::ControlModifier);
    EXPECT_EQ(user.hearsSoon(), QStringList{u"1 work bundle selected"_s});
    EXPECT_EQ(user.reached(), QStringList()) << "the keyboard stays at the task that was taken out";

    window.press(Qt::Key_PageDown);
    EXPECT_GT(selection.shownTaskID().data1, 4U);
    list->findChild<ListKeys*>()->setProperty("pauseInTyping", 1'000'000);
    window.type(u"task 42"_s);
    EXPECT_EQ(selection.shownTaskID(), taskID(42));
    EXPECT_TRUE(isInSight());
    QQuickItem* const row = list->property("currentItem").value<QQuickItem*>()->childItems().value(0);
    EXPECT_TRUE(QAccessible::queryAccessibleInterface(row)->text(QAccessible::Description).contains(u"42 of 60"_s));

    selection.selectOnly(taskID(3));  // chosen elsewhere
    waitUntil(isInSight);
}

TEST(TaskLibraryList, ShowsTheNewestTasksAfterAStartWhenTheOpenOneIsInSightWithThem) {
    const TemporaryFolder home;
    const TestApplication app(homeWithTasks(home));
    app.model->selection()->selectOnly(taskID(3));
    const QmlWindow window("TaskLibraryList { objectName: 'list'; width: 320; app: window.app }",
                           {{u"app"_s, QVariant::fromValue(app.model.get())}});
    runPendingEvents();
    QQuickItem* const list = window.find(u"list"_s);
    list->setHeight(600);  // the window is laid out later
    runPendingEvents();
    EXPECT_LE(list->property("contentY").toDouble(), 0);
}

TEST(TaskLibraryList, GivesTheKeyboardToATaskWhenTheRecordingThatHadItHasBecomeOne) {
    for (const uint selected : {0U, 3U}) {
        const TemporaryFolder home;
        TestApplication app(homeWithTasks(home));
        app.speech.meanwhile = []() -> Async<> {
            throw CancelledError();
            co_return;
        };
        app.model->naming()->handleCompletedCapture(app.narrated());
        app.model->naming()->setNewTaskNameDraft(u"Report"_s);
        app.model->naming()->confirmNewTaskName();
        app.waitForRest();
        app.speech.meanwhile = {};
        app.restart();
        if (selected) app.model->selection()->selectOnly(taskID(selected));
        QmlWindow window("TaskLibraryList { objectName: 'list'; anchors.fill: parent; app: window.app; focus: true }",
                         {{u"app"_s, QVariant::fromValue(app.model.get())}});
        for (int steps = 0; steps < 10 && window.focused() != u"Resume"; ++steps) window.press(Qt::Key_Tab);
        ASSERT_EQ(window.focused(), u"Resume");
        window.press(Qt::Key_Space);
        waitUntil([&] { return app.model->tasks().records().size() == taskCount + 1 && app.isAtRest(); });
        runPendingEvents();

        const auto* const row = window.find(u"list"_s)->property("currentItem").value<QQuickItem*>();
        ASSERT_TRUE(row);
        EXPECT_TRUE(row->hasActiveFocus());
        const TaskRow task = row->property("row").value<TaskRow>();
        EXPECT_EQ(task.title, selected ? u"Task 3"_s : u"Report"_s);
    }
}

int main(int argc, char** argv) { return runSpokenWindowTests(argc, argv, ScreenReaderUser::arrives); }
