#include "Support/FullDisk.h"
#include "Support/TestApplication.h"

#include <QRegularExpression>

#include <fstream>
#include <gmock/gmock.h>
#include <random>
#include <sys/wait.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

/// What the user has seen under a name: tasks, and recordings that become one. None is ever deleted for good.
std::set<std::string> titlesIn(const TestApplication& app) {
    std::set<std::string> titles;
    for (const VantleTaskRecord& task : app.model->tasks().records()) titles.insert(task.title.toStdString());
    for (const BackgroundWorkJob& job : app.model->jobs()->all()) titles.insert(job.title.toStdString());
    for (const auto& entry : app.model->trash()->recoveryEntries()) titles.insert(entry.title.toStdString());
    return titles;
}

/// Somebody who does one thing after another, in no order, until the process is killed.
class User {
  public:
    User(const QString& home, std::uint32_t seed) : app_(home), random_(seed), seed_(seed) {}

    [[noreturn]] void work(const QString& diary) {
        std::ofstream seen(diary.toStdString(), std::ios::app);
        while (true) {
            // Now and then the disk is full for a while.
            if (oneOf(6) == 0) {
                withFilesLimitedTo(oneOf(20'000), [this] { act(); });
            } else {
                act();
            }
            for (const std::string& title : titlesIn(app_)) seen << title << '\n';
            seen.flush();
        }
    }

  private:
    std::size_t oneOf(std::size_t count) { return random_() % count; }

    void act() {
        AppModel& model = *app_.model;
        const std::size_t action = oneOf(6);
        const auto& tasks = model.tasks().records();
        const auto& deleted = model.trash()->recoveryEntries();
        const QString title = u"%1 of %2"_s.arg(++count_).arg(seed_);
        if (model.activity()->isAwaitingTaskName()) {
            model.naming()->setNewTaskNameDraft(title);
            model.naming()->confirmNewTaskName();
        } else if (action == 0 || tasks.empty()) {
            model.naming()->handleCompletedCapture(app_.narrated());
        } else if (action == 1 && !deleted.empty()) {
            model.trash()->restoreRecoveryEntry(deleted[oneOf(deleted.size())].id);
        } else {
            const QUuid task = tasks[oneOf(tasks.size())].id;
            if (action == 2) {
                model.library()->requestTaskDeletion(task);
                model.library()->deleteSelectedTasks();
            } else if (action == 3) {
                model.library()->toggleTaskPinned(task);
            } else {
                model.revisions()->renameTask(task, title);
            }
        }
        app_.waitForRest();
    }

    TestApplication app_;
    std::mt19937 random_;
    std::uint32_t seed_;
    int count_ = 0;
};

void finishEverything(const TestApplication& app) {
    AppModel& model = *app.model;
    const auto unfinished = model.unfinishedRecordings()->pendingTranscriptions();
    for (const auto& recording : unfinished) {
        model.naming()->resumePendingTranscription(recording.id);
        waitUntil([&] { return model.activity()->isAwaitingTaskName() || model.jobs()->find(recording.id); });
        if (model.activity()->isAwaitingTaskName()) {
            if (!model.naming()->hasName()) model.naming()->setNewTaskNameDraft(u"Without a name"_s);
            model.naming()->confirmNewTaskName();
        }
        app.waitForRest();
    }
    const std::vector<BackgroundWorkJob> jobs = model.jobs()->all();
    for (const BackgroundWorkJob& job : jobs) model.worker()->resumeBackgroundJob(job.id);
    app.waitForRest();
}

}  // namespace

/// RANDOM_USE_KILLS=1000 for a long run, RANDOM_USE_SEED for another one.
TEST(RandomUse, NothingThatAUserMadeIsEverLost) {
    const TemporaryFolder folder;
    const QString home = folder.path("home");
    const QString diary = folder.path("diary");
    QDir().mkpath(home);
    bool isGiven = false;
    const int given = qEnvironmentVariableIntValue("RANDOM_USE_KILLS", &isGiven);
    const auto firstSeed = std::uint32_t(qEnvironmentVariableIntValue("RANDOM_USE_SEED"));
    for (std::uint32_t kill = 0; kill < std::uint32_t(isGiven ? given : 10); ++kill) {
        const std::uint32_t seed = firstSeed + kill;
        const pid_t user = ::fork();
        if (user == 0) {
            try {
                User(home, seed).work(diary);
            } catch (const std::exception& error) {
                std::fprintf(stderr, "Seed %u: %s\n", seed, error.what());
            }
            ::_exit(1);
        }
        ::usleep(useconds_t(500'000 + std::mt19937(seed)() % 2'500'000));
        ::kill(user, SIGKILL);
        int status = 0;
        ::waitpid(user, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status)) << "It ended by itself with seed " << seed;
    }

    TestApplication app(home);
    finishEverything(app);
    app.restart();
    app.waitForRest();
    const std::set<std::string> titles = titlesIn(app);
    std::ifstream seen(diary.toStdString());
    for (std::string title; std::getline(seen, title);) EXPECT_TRUE(titles.contains(title)) << title;
    if (titles.empty()) GTEST_SKIP() << "The computer was too busy for anybody to make a task.";

    for (const BackgroundWorkJob& job : app.model->jobs()->all()) {
        EXPECT_EQ(job.phase, BackgroundWorkJob::Phase::completed) << job.errorMessage.value_or(u""_s).toStdString();
    }
    static const QRegularExpression needed(
        uR"(^(settings\.json|\.lock|Captures/\.background-jobs/jobs-v1\.json|Task Library/library-(index|layout)\.json|)"
        uR"(Task Library/[0-9A-F-]{36}\.(brivanta\.zip|record\.json)|)"
        uR"(Recovery Trash/[0-9A-F-]{36}/(recovery\.json|work-bundle/[0-9A-F-]{36}\.brivanta\.zip))$)"_s);
    for (const FolderEntry& entry : Files::contents(app.folders.data())) {
        if (entry.kind == FileKind::file) EXPECT_TRUE(needed.match(entry.path).hasMatch()) << entry.path.toStdString();
    }
}
