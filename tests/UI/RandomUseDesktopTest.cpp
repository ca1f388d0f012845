#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Core/ErrorReport.h"
#include "Core/Uuid.h"
#include "Support/RandomUser.h"
#include "UI/Detail/TaskBundleDetailPresentation.h"

#include <QRegularExpression>

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// The process is killed at a random moment of its work from now on, however busy the computer is.
void endWithin(std::chrono::seconds processorTime, std::mt19937& random) {
    const long microseconds = 1 + long(random() % std::chrono::microseconds(processorTime).count());
    const itimerval timer{.it_value = {.tv_sec = microseconds / 1'000'000, .tv_usec = microseconds % 1'000'000}};
    ::setitimer(ITIMER_PROF, &timer, nullptr);
}

void letWork(const TemporaryFolder& home, Diary& diary, ModelProvider& provider, std::uint32_t seed) {
    int pipe[2];
    ASSERT_EQ(::pipe2(pipe, O_CLOEXEC), 0);
    const pid_t process = ::fork();
    if (process == 0) {
        const auto fail = [seed](const std::exception_ptr& error) {
            std::fprintf(stderr, "Seed %u: %s\n", seed, qUtf8Printable(messageOf(error)));
            ::_exit(1);
        };
        // Nothing may fail where nobody sees it.
        installErrorReporter(fail);
        try {
            diary.writeTo(pipe[1]);
            std::mt19937 random(seed);
            endWithin(2s, random);  // mostly after it has started
            RandomUser user(home, diary, provider, seed);
            endWithin(2s, random);
            user.work();
        } catch (const std::exception&) {
            fail(std::current_exception());
        }
    }
    ::close(pipe[1]);
    diary.readFrom(pipe[0]);
    ::close(pipe[0]);
    int status = 0;
    ::waitpid(process, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGPROF) << "It ended by itself with seed " << seed;
}

/// Makes a task of each recording outside the trash.
void finishEverything(const TestApplication& app, ModelProvider& provider) {
    AppModel& model = *app.model;
    const auto agree = [&] { model.aiDataSharingConsent()->answer(true); };
    const auto* const consent = model.aiDataSharingConsent();
    QObject::connect(consent, &AIDataSharingConsentController::questionChanged, &model, agree, Qt::QueuedConnection);
    const auto unfinished = model.unfinishedRecordings()->pendingTranscriptions();
    for (const auto& recording : unfinished) {
        provider.organize(u"Finish it"_s);
        model.naming()->resumePendingTranscription(recording.id);
        if (!model.naming()->hasName()) model.naming()->setNewTaskNameDraft(u"Without a name"_s);
        model.naming()->confirmNewTaskName();
        app.waitForRest();
    }
    const std::vector<BackgroundWorkJob> jobs = model.jobs()->all();
    for (const BackgroundWorkJob& job : jobs) {
        if (provider.unusedAnswers() == 0) provider.organize(u"Finish it"_s);
        model.worker()->resumeBackgroundJob(job.id);
        app.waitForRest();
    }
}

/// What the user has last written about the task or an earlier version of it, unless a model has told it anew.
std::optional<QString> lastInstruction(const TestApplication& app, Diary& diary, const QUuid& id) {
    if (diary.has(u"instruction"_s, id)) return diary.all(u"instruction"_s).at(id);
    const VantleTaskRecord* const task = app.model->tasks().find(id);
    const bool isByModel = std::ranges::any_of(
        app.model->jobs()->all(), [&](const BackgroundWorkJob& job) { return job.sourceTaskID && job.resultID == id; });
    if (!task || !task->parentTaskID || isByModel) return std::nullopt;
    return lastInstruction(app, diary, *task->parentTaskID);
}

/// A task that waits in the trash may come back, and its job go on then.
void expectNoFileLeftOver(const TestApplication& app) {
    std::set<QString> neededByTrash;
    for (const BackgroundWorkJob& job : app.model->jobs()->all()) {
        if (!app.model->jobs()->isDetachedFromLibrary(job)) continue;
        const QString path = u"Captures/.background-jobs/"_s + uuidText(job.id);
        const QString origin = u"Captures/.background-jobs/"_s + uuidText(job.requestOriginJobID.value_or(job.id));
        neededByTrash.insert({path + u"-input.zip"_s, origin + u"-request.json"_s, origin + u"-draft.json"_s});
    }
    static const QRegularExpression needed(
        uR"(^(settings\.json|written-bundles\.json|\.lock|)"
        uR"(Captures/\.background-jobs/jobs-v1\.json|Task Library/library-(index|layout)\.json|)"
        uR"(Task Library/[0-9A-F-]{36}\.(brivanta\.zip|record\.json)|)"
        uR"(Unsaved Changes/[0-9A-F-]{36}/(changes\.json|[0-9A-F-]{36}/(picture\.png|sound\.wav))|)"
        uR"(Recovery Trash/[0-9A-F-]{36}/(recovery\.json|work-bundle/[0-9A-F-]{36}\.brivanta\.zip|raw-evidence/.*))$)"_s);
    for (const FolderEntry& entry : Files::contents(app.folders.data())) {
        if (entry.kind != FileKind::file || neededByTrash.contains(entry.path)) continue;
        EXPECT_TRUE(needed.match(entry.path).hasMatch()) << entry.path.toStdString();
    }
}

}  // namespace

/// RANDOM_USE_MINUTES=60 for a long run, RANDOM_USE_SEED for another one.
TEST(RandomUse, NothingThatAUserMadeIsEverLost) {
    const TemporaryFolder home;
    ModelProvider provider;
    Diary diary;
    const auto end =
        std::chrono::steady_clock::now() + std::chrono::minutes(qEnvironmentVariableIntValue("RANDOM_USE_MINUTES"));
    auto seed = std::uint32_t(qEnvironmentVariableIntValue("RANDOM_USE_SEED"));
    int kills = 0;
    for (; kills < 10 || std::chrono::steady_clock::now() < end; ++kills) {
        ASSERT_NO_FATAL_FAILURE(letWork(home, diary, provider, seed++));
    }

    TestApplication app(home);
    provider.choose(app.settings(), app.apiKeys);
    finishEverything(app, provider);
    app.restart();
    app.waitForRest();

    const Belongings left(app);
    std::printf("%d kills, %zu actions, %zu recordings, %zu tasks, %zu of both deleted for good\n", kills,
                diary.all(u"action"_s).size(), diary.all(u"recording"_s).size(), diary.all(u"task"_s).size(),
                diary.all(u"deleted"_s).size());
    if (diary.all(u"task"_s).empty()) GTEST_SKIP() << "The computer was too busy for anybody to make a task.";
    EXPECT_THAT(takeStock(app, diary), testing::IsEmpty());
    for (const auto& [id, task] : left.tasks) {
        const auto bundle = VantleBundleInspector(app.folders.temporary()).inspect(task.zip);
        EXPECT_EQ(bundle.integrityStatus, VantleBundleIntegrityStatus::verified);
        EXPECT_EQ(bundle.archiveSHA256() + task.title, diary.all(u"task"_s).at(id));
        const std::optional<QString> text = lastInstruction(app, diary, id);
        const QString shown = TaskBundleDetailPresentation::initialTaskInstruction(bundle);
        // Users who were killed right after saving could not note that they had.
        const bool isTyped =
            std::ranges::any_of(diary.all(u"typed"_s), [&](const auto& typed) { return typed.second == shown; });
        if (text && !isTyped) EXPECT_EQ(shown, *text);
    }
    for (const BackgroundWorkJob& job : app.model->jobs()->all()) {
        const bool isDone = job.phase == BackgroundWorkJob::Phase::completed ||
                            app.model->jobs()->hasResultInLibrary(job) || app.model->jobs()->isDetachedFromLibrary(job);
        EXPECT_TRUE(isDone) << job.errorMessage.value_or(QString()).toStdString();
    }
    expectNoFileLeftOver(app);
}
