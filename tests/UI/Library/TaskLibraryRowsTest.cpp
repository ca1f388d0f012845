#include "Support/LibraryTasks.h"
#include "Support/TestApplication.h"
#include "UI/Library/TaskLibraryRows.h"
#include "UI/Settings/Trash/RecoveryRows.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

class TaskLibraryRowsTest : public testing::Test {
  protected:
    TaskLibraryRowsTest() {
        TaskLibraryStore library(clock, app.folders.taskLibrary());
        for (uint number = 6; number >= 1; --number) {
            runAsync(library.saveBuiltBundle(builtBundle(home.path(), number), QStringLiteral("Task"),
                                             VantleTaskTitleOrigin::userProvided, {}));
        }
        library.setPinned(taskID(5), true);
        library.setPinned(taskID(2), true);
        app.restart();
        rows.setApp(app.model.get());
    }

    std::vector<uint> numbers() const {
        std::vector<uint> numbers;
        for (const RowList::Row& row : rows.rows()) numbers.push_back(row.id.data1);
        return numbers;
    }
    std::set<uint> selected() const {
        std::set<uint> numbers;
        for (const QUuid& id : app.model->selection()->selectedTaskIDs()) numbers.insert(id.data1);
        return numbers;
    }
    void select(uint number, int modifiers = Qt::NoModifier) { rows.select(rows.indexOf(taskID(number)), modifiers); }

    SystemClock clock;
    const TemporaryFolder home;
    TestApplication app{home};
    TaskLibraryRows rows;
};

}  // namespace

TEST_F(TaskLibraryRowsTest, SelectsAsAListOfFilesDoes) {
    ASSERT_THAT(numbers(), ElementsAre(2, 5, 1, 3, 4, 6));
    select(5);
    EXPECT_THAT(selected(), UnorderedElementsAre(5));
    select(3, Qt::ShiftModifier);
    EXPECT_THAT(selected(), UnorderedElementsAre(5, 1, 3));
    select(2, Qt::ShiftModifier);
    EXPECT_THAT(selected(), UnorderedElementsAre(2, 5));
    select(6, Qt::ControlModifier);
    select(5, Qt::ControlModifier);
    EXPECT_THAT(selected(), UnorderedElementsAre(2, 6));

    rows.step(1, Qt::NoModifier);
    EXPECT_THAT(selected(), UnorderedElementsAre(1));
    rows.step(2, Qt::ShiftModifier);
    EXPECT_THAT(selected(), UnorderedElementsAre(1, 3, 4));
    rows.step(-100, Qt::NoModifier);
    EXPECT_THAT(selected(), UnorderedElementsAre(2));
}

TEST_F(TaskLibraryRowsTest, OnlyTheUserIsAskedBeforeATaskIsLeft) {
    select(5);
    app.model->selection()->askBeforeLeaving([](const auto&) { return false; });
    select(3);
    rows.selectAll();
    EXPECT_THAT(selected(), UnorderedElementsAre(5));
    rows.step(1, Qt::NoModifier);
    EXPECT_THAT(selected(), UnorderedElementsAre(5)) << "a refusal moves nothing";
    select(5);
    app.model->selection()->selectOnly(taskID(1));
    EXPECT_THAT(selected(), UnorderedElementsAre(1));
}

TEST_F(TaskLibraryRowsTest, WhatIsSelectedBehindARecordingIsLeftAlone) {
    LibraryFlow& library = *app.model->library();
    const auto showRecording = [this] {
        select(1);
        select(3, Qt::ControlModifier);
        app.model->selection()->showPackagingPreview({.id = taskID(9)});
    };
    showRecording();
    select(4, Qt::ControlModifier);
    EXPECT_THAT(selected(), UnorderedElementsAre(4));
    showRecording();
    rows.drop(rows.indexOf(taskID(3)), 6);
    EXPECT_THAT(numbers(), ElementsAre(2, 5, 1, 4, 6, 3));
    rows.deleteSelected();
    EXPECT_EQ(library.pendingDeletionCount(), 0);
    library.requestTaskDeletion(taskID(3));
    EXPECT_EQ(library.pendingDeletionCount(), 1);

    library.deleteSelectedTasks();
    app.model->selection()->showPackagingPreview({.id = taskID(9)});
    app.waitForRest();
    EXPECT_THAT(selected(), testing::IsEmpty());
    EXPECT_TRUE(app.model->selection()->isShowingPackagingPreview(taskID(9)));
}

TEST_F(TaskLibraryRowsTest, TheKeyboardGoesOnAtTheNeighbourOfADeletedTask) {
    LibraryFlow& library = *app.model->library();
    const auto deleteSelected = [&] {
        rows.deleteSelected();
        library.deleteSelectedTasks();
        app.waitForRest();
        EXPECT_THAT(selected(), testing::IsEmpty()) << "nothing that another press could delete";
        rows.deleteSelected();
        EXPECT_EQ(library.pendingDeletionCount(), 0);
    };
    select(5);
    select(1, Qt::ShiftModifier);
    deleteSelected();
    rows.step(1, Qt::NoModifier);
    EXPECT_THAT(selected(), UnorderedElementsAre(3));
    select(6);
    deleteSelected();
    rows.step(-1, Qt::NoModifier);
    EXPECT_THAT(selected(), UnorderedElementsAre(4));
}

TEST_F(TaskLibraryRowsTest, DeleteWaitsForAMomentOrSaysWhyNot) {
    Activity& activity = *app.model->activity();
    const LibraryFlow& library = *app.model->library();
    select(3);
    activity.set(&Activity::State::isSavingRevision, true);  // another name for a task, for example
    rows.deleteSelected();
    runPendingEvents();
    EXPECT_EQ(library.pendingDeletionCount(), 0);
    activity.set(&Activity::State::isSavingRevision, false);
    waitUntil([&] { return library.pendingDeletionCount() == 1; });
    app.model->library()->cancelTaskDeletion();
    EXPECT_FALSE(app.model->notices()->isShown());

    activity.set(&Activity::State::hasActiveJobs, true);
    rows.deleteSelected();
    EXPECT_EQ(app.model->notices()->title(), u"Nothing Can Be Deleted Now");
    EXPECT_EQ(library.pendingDeletionCount(), 0);
}

TEST_F(TaskLibraryRowsTest, TellWhyNothingCanBeRenamed) {
    Activity& activity = *app.model->activity();
    EXPECT_EQ(rows.obstacle(), QString());
    activity.set(&Activity::State::isEditing, true);
    EXPECT_EQ(rows.obstacle(), u"Save or discard your changes first.");
    activity.set(&Activity::State::isEditing, false);
    activity.set(&Activity::State::hasActiveJobs, true);
    EXPECT_EQ(rows.obstacle(), u"Available when the current work is done.");
    activity.set(&Activity::State::hasActiveJobs, false);
    activity.set(&Activity::State::readOnlyReason, QStringLiteral("It can only be looked at."));
    EXPECT_EQ(rows.renamingObstacle(), u"It can only be looked at.");
    EXPECT_EQ(rows.obstacle(), QString()) << "it can be pinned";
}

TEST_F(TaskLibraryRowsTest, JobsWithoutATaskComeFirstAndAreNotSelected) {
    const BackgroundWorkJob job{.id = taskID(9), .phase = BackgroundWorkJob::Phase::failed};
    app.model->jobs()->saveBackgroundJob(job);
    EXPECT_THAT(numbers(), ElementsAre(9, 2, 5, 1, 3, 4, 6));
    select(9);
    EXPECT_THAT(selected(), testing::IsEmpty());
    rows.step(-1, Qt::NoModifier);
    EXPECT_THAT(selected(), UnorderedElementsAre(2));
}

TEST_F(TaskLibraryRowsTest, AJobCanGoOnUntilItsResultIsInTheLibrary) {
    const auto canResume = [this](uint row) {
        const QVariant shown = rows.rows()[std::size_t(rows.indexOf(taskID(row)))].content;
        return shown.canConvert<TaskRow>() ? shown.value<TaskRow>().job.canResume
                                           : shown.value<BackgroundJobRow>().canResume;
    };
    // Each was interrupted while its result was being saved.
    BackgroundWorkJob recording{.id = taskID(9), .phase = BackgroundWorkJob::Phase::paused, .resultID = taskID(9)};
    app.model->jobs()->saveBackgroundJob(recording);
    EXPECT_TRUE(canResume(9));
    BackgroundWorkJob revision{
        .id = taskID(8), .phase = BackgroundWorkJob::Phase::paused, .resultID = taskID(7), .sourceTaskID = taskID(1)};
    app.model->jobs()->saveBackgroundJob(revision);
    EXPECT_TRUE(canResume(1));
    revision.resultID = taskID(3);
    app.model->jobs()->saveBackgroundJob(revision);
    EXPECT_FALSE(canResume(3));
}

TEST_F(TaskLibraryRowsTest, AnEditedTaskIsToldFromTheOneItWasMadeFrom) {
    TaskLibraryStore library(clock, app.folders.taskLibrary());
    runAsync(library.saveDerivedBundle(revisedBundle(home.path(), 7, QStringLiteral("Task")), taskID(1), {}));
    app.restart();
    rows.setApp(app.model.get());
    const auto row = [this](uint number) {
        return rows.rows()[std::size_t(rows.indexOf(taskID(number)))].content.value<TaskRow>();
    };
    EXPECT_EQ(row(7).title, row(1).title);
    EXPECT_TRUE(row(7).details().startsWith(u"Version 2 · ")) << row(7).details().toStdString();
    EXPECT_FALSE(row(1).details().contains(u"Version"));

    app.model->library()->requestTaskDeletion(taskID(7));
    const QStringList asked = app.model->library()->pendingDeletionTitles();
    ASSERT_EQ(asked.size(), 1);
    EXPECT_TRUE(asked[0].startsWith(u"Task · Version 2 · ")) << asked[0].toStdString();
    app.model->library()->deleteSelectedTasks();
    const auto& deleted = app.model->trash()->recoveryEntries();
    waitUntil([&] { return deleted.size() == 1; });
    const QString version = RecoveryRow::of(deleted[0], clock.now()).version();
    EXPECT_EQ(asked[0], QStringLiteral("Task · ") + version) << "both say it in one way";
}

TEST_F(TaskLibraryRowsTest, TasksAreDroppedWithinTheirGroup) {
    rows.drop(5, 3);
    EXPECT_THAT(numbers(), ElementsAre(2, 5, 1, 6, 3, 4));
    rows.drop(5, 0);
    EXPECT_THAT(numbers(), ElementsAre(2, 5, 4, 1, 6, 3));
    rows.drop(0, 6);
    EXPECT_THAT(numbers(), ElementsAre(5, 2, 4, 1, 6, 3));

    select(4);
    select(6, Qt::ControlModifier);
    select(5, Qt::ControlModifier);
    rows.drop(4, 6);
    EXPECT_THAT(numbers(), ElementsAre(5, 2, 1, 3, 4, 6)) << "the selected tasks of the group move together";
}

TEST_F(TaskLibraryRowsTest, TellsTheViewOnlyWhatHasChanged) {
    QStringList told;
    QObject::connect(&rows, &QAbstractItemModel::modelReset, [&] { told += QStringLiteral("reset"); });
    QObject::connect(&rows, &QAbstractItemModel::rowsMoved, [&] { told += QStringLiteral("moved"); });
    QObject::connect(&rows, &QAbstractItemModel::dataChanged, [&] { told += QStringLiteral("changed"); });
    app.model->library()->toggleTaskPinned(taskID(4));
    EXPECT_THAT(told, UnorderedElementsAre(u"moved", u"changed"));
    EXPECT_THAT(numbers(), ElementsAre(4, 2, 5, 1, 3, 6));
}
