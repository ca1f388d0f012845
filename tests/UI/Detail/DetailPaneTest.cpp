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
