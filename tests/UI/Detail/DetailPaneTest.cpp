#include "Support/LibraryTasks.h"
#include "Support/TestApplication.h"
#include "UI/Detail/DetailPane.h"

#include <gmock/gmock.h>

using Kind = DetailPane::Kind;
using Phase = BackgroundWorkJob::Phase;

TEST(DetailPane, ShowsWhatIsSelected) {
    SystemClock clock;
    const TemporaryFolder home;
    const QString folder = home.makeFolder(u"Tasks");
    TaskLibraryStore tasks(clock, folder);
    WorkbenchSelection selection;
    const InitialWorkBundlePreview recording{.id = taskID(9)};
    EXPECT_EQ(DetailPane::choose(selection, tasks), Kind::EmptyLibrary);

    for (uint number = 1; number <= 2; ++number) {
        runAsync(tasks.saveBuiltBundle(builtBundle(home.path(), number), QStringLiteral("Task"),
                                       VantleTaskTitleOrigin::userProvided, {}));
    }
    QFile::remove(*tasks.zipPath(taskID(2)));
    const std::pair<std::set<QUuid>, Kind> cases[] = {
        {{}, Kind::NothingSelected},
        {{taskID(1)}, Kind::Task},
        {{taskID(2)}, Kind::MissingBundle},
        {{taskID(3)}, Kind::NothingSelected},
        {{taskID(1), taskID(2)}, Kind::SeveralTasks},
    };
    for (const auto& [ids, kind] : cases) {
        selection.showPackagingPreview(recording);
        EXPECT_EQ(DetailPane::choose(selection, tasks), Kind::Packaging);
        selection.select(ids);
        EXPECT_EQ(DetailPane::choose(selection, tasks), kind);
    }
}

TEST(DetailPane, LeavesAPageOnlyAtTheUsersWord) {
    const TemporaryFolder home;
    TestApplication app(home);
    AppModel& model = *app.model;
    for (const auto& title : {QStringLiteral("First"), QStringLiteral("Second")}) {
        model.naming()->handleCompletedCapture(app.recorded());
        model.naming()->setNewTaskNameDraft(title);
        model.naming()->confirmNewTaskName();
        app.waitForRest();
    }
    const QUuid first = model.tasks().records()[0].id;
    const QUuid second = model.tasks().records()[1].id;
    const auto shown = [&] { return model.selection()->shownTaskID(); };
    DetailPane pane;
    pane.setApp(&model);
    /// Opens the page of the first task, writes on it and wants to see the second one.
    const auto writeAndLeave = [&] {
        ASSERT_TRUE(model.selection()->chooseOnly(first));
        waitUntil([&] { return pane.task()->loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
        pane.task()->changes()->updateWorkflow(QStringLiteral("Open the list"));
        EXPECT_FALSE(model.selection()->chooseOnly(second));
        EXPECT_TRUE(model.notices()->isAboutEdits());
        EXPECT_EQ(shown(), first);
    };

    writeAndLeave();
    pane.finishEdits(DetailPane::EditsEnd::Discard);
    EXPECT_EQ(shown(), second);

    writeAndLeave();
    model.activity()->set(&Activity::State::processing, ProcessingPhase::transcribing);
    EXPECT_NE(pane.task()->changes()->obstacles().saving, QString());
    pane.finishEdits(DetailPane::EditsEnd::KeepForLater);
    waitUntil([&] { return shown() == second; });
    EXPECT_FALSE(model.activity()->isEditing());
    model.activity()->set(&Activity::State::processing, ProcessingPhase::idle);
    ASSERT_TRUE(model.selection()->chooseOnly(first));
    waitUntil([&] { return pane.task()->changes()->canTakeUpEarlierChanges(); });
    pane.task()->changes()->takeUpEarlierChanges();
    EXPECT_EQ(pane.task()->changes()->workflowText(), QStringLiteral("Open the list"));
    EXPECT_FALSE(model.selection()->chooseOnly(second));
    pane.finishEdits(DetailPane::EditsEnd::Save);
    waitUntil([&] { return shown() == second; });
    ASSERT_EQ(model.tasks().records().size(), 3);

    ASSERT_TRUE(model.selection()->chooseOnly(first));
    waitUntil([&] { return pane.task()->loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
    EXPECT_FALSE(pane.task()->changes()->canTakeUpEarlierChanges()) << "they are saved";
}

TEST(PackagingStatus, TellsWhatTheUserCanDo) {
    struct Case {
        Phase phase;
        std::optional<QString> error;
        QString message;
        double progress;
        bool canResume;
        bool canKeepMaterials;
    };
    const Case cases[] = {
        {Phase::queued, {}, QStringLiteral("Queued"), 0, false, false},
        {Phase::transcribing, {}, QStringLiteral("2 of 4"), 0.5, false, false},
        {Phase::paused, {}, QStringLiteral("Paused"), 0, true, true},
        {Phase::failed, QStringLiteral("disk full"), QStringLiteral("disk full"), 0, true, false},
        {Phase::waitingForResources, {}, QStringLiteral("Waiting for speech resources"), 0, false, false},
        {Phase::waitingForResources, QStringLiteral("offline"), QStringLiteral("offline"), 0, true, true},
    };
    for (const Case& expected : cases) {
        const BackgroundWorkJob job{.phase = expected.phase, .errorMessage = expected.error};
        const auto status = PackagingStatus::of({}, &job, QStringLiteral("2 of 4"), 0.5);
        EXPECT_EQ(status.message, expected.message);
        EXPECT_EQ(status.progress, expected.progress) << expected.message.toStdString();
        EXPECT_EQ(status.canResume, expected.canResume) << expected.message.toStdString();
        EXPECT_EQ(status.canKeepMaterials, expected.canKeepMaterials) << expected.message.toStdString();
    }
}
