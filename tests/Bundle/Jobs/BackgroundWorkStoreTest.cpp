#include "Bundle/Jobs/BackgroundWorkStore.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/Folders.h"
#include "Core/Json/JsonRecord.h"
#include "Support/FailingCall.h"
#include "Support/FileFailure.h"
#include "Support/Interruption.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

using namespace Qt::StringLiterals;
using Phase = BackgroundWorkJob::Phase;

namespace {

constexpr auto fileName = ".background-jobs/jobs-v1.json";

BackgroundWorkJob job(const QString& title, Phase phase = Phase::paused) {
    return {.id = QUuid::createUuid(), .title = title, .createdAt = Date(std::chrono::hours(500'000)), .phase = phase};
}

QByteArray stored(const std::vector<BackgroundWorkJob>& jobs) {
    return writeJson(toJson(jobs, JsonDates::secondsSince2001));
}

unsigned permissions(const QString& path) {
    struct stat status;
    ::stat(path.toUtf8().constData(), &status);
    return status.st_mode & 07777;
}

class BackgroundWorkStoreTest : public testing::Test {
  protected:
    /// As the next start of the application finds it.
    std::vector<BackgroundWorkJob> reloaded() const { return BackgroundWorkStore(directory).jobs(); }

    const TemporaryFolder folder;
    const QString directory = folder.path(".background-jobs");
};

}  // namespace

TEST(BackgroundWorkStore, NoInterruptionLosesAJob) {
    const auto directoryIn = [](const QString& folder) { return folder + u"/.background-jobs"_s; };
    const auto addTo = [=](const QString& folder, const QString& title) {
        BackgroundWorkStore(directoryIn(folder)).put(job(title));
    };
    const auto whatIsThere = [=](const QString& folder) {
        QStringList found;
        for (const BackgroundWorkJob& job : BackgroundWorkStore(directoryIn(folder)).jobs()) found.append(job.title);
        for (const FolderEntry& file : Files::entries(directoryIn(folder))) found.append(file.path);
        return found.join(u' ');
    };
    expectWholeOrNothing({.prepare = [=](const QString& folder) { addTo(folder, u"old"_s); },
                          .run = [=](const QString& folder) { addTo(folder, u"new"_s); },
                          .state = whatIsThere});
}

TEST_F(BackgroundWorkStoreTest, KeepsItsListOverARestart) {
    BackgroundWorkStore store(directory);
    EXPECT_TRUE(store.jobs().empty());
    EXPECT_TRUE(folder.snapshot().empty());

    BackgroundWorkJob first = job(u"报销"_s, Phase::transcribing);
    const BackgroundWorkJob second = job(u"Newsletter"_s, Phase::waitingForResources);
    store.put(first);
    store.put(second);
    first.retryCount = 1;
    store.put(first);
    EXPECT_EQ(store.jobs(), (std::vector{first, second}));
    EXPECT_EQ(permissions(directory), 0700);
    EXPECT_EQ(permissions(folder.path(fileName)), 0600);

    const QByteArray before = folder.read(fileName);
    first.phase = Phase::paused;  // nobody works on it after a restart
    EXPECT_EQ(reloaded(), (std::vector{first, second}));
    EXPECT_EQ(folder.read(fileName), before);
}

TEST_F(BackgroundWorkStoreTest, ReadsFilesOfEarlierVersions) {
    folder.write(fileName, R"([{"phase":"failed","id":"0b8f9e52-3c1d-4e6a-9f70-1a2b3c4d5e6f","title":"a\/b",
        "titleOrigin":"userProvided","createdAt":0.5,"keepPartialTranscription":true,"retryCount":2,"resultID":null,
        "later":1}])");
    const std::vector<BackgroundWorkJob> jobs = reloaded();
    ASSERT_EQ(jobs.size(), 1);
    EXPECT_EQ(jobs[0], (BackgroundWorkJob{.id = QUuid(u"0b8f9e52-3c1d-4e6a-9f70-1a2b3c4d5e6f"_s),
                                          .title = u"a/b"_s,
                                          .titleOrigin = VantleTaskTitleOrigin::userProvided,
                                          .createdAt = Date(std::chrono::milliseconds(978'307'200'500)),
                                          .phase = Phase::failed,
                                          .keepPartialTranscription = true,
                                          .retryCount = 2}));
}

TEST_F(BackgroundWorkStoreTest, KeepsADamagedFileUnderAnotherNameAndGoesOn) {
    const BackgroundWorkJob twice = job(u"twice"_s);
    const QByteArray good = stored({job(u"good"_s)});
    const qsizetype limit = 16 << 20;
    EXPECT_EQ((folder.write(fileName, good.leftJustified(limit - 1)), reloaded().size()), 1);

    for (const QByteArray& content :
         {QByteArray(), good.chopped(1), QByteArray(good).replace("retryCount", "retries"),
          QByteArray(good).replace("paused", "dreaming"), stored({twice, twice}), good.leftJustified(limit)}) {
        SCOPED_TRACE(content.left(300).toStdString());
        folder.write(fileName, content);
        BackgroundWorkStore store(directory);
        ASSERT_TRUE(store.damagedFile());
        EXPECT_EQ(folder.read(".background-jobs/" + store.damagedFile()->toStdString()), content);
        EXPECT_TRUE(store.jobs().empty());
        store.put(job(u"new"_s));
        EXPECT_EQ(reloaded(), store.jobs());
    }
}

TEST_F(BackgroundWorkStoreTest, ForgetsJobsThatHaveNothingMoreToTell) {
    BackgroundWorkStore store(directory);
    const QUuid there = QUuid::createUuid();
    const QUuid gone = QUuid::createUuid();
    const auto put = [&](const QString& title, Phase phase, const QUuid& result, bool isSeen) {
        BackgroundWorkJob made = job(title, phase);
        if (!result.isNull()) made.resultID = result;
        if (phase == Phase::completed || phase == Phase::failed) made.committedResultID = made.resultID;
        made.resultVersion = 1;
        if (isSeen) made.seenResultVersion = 1;
        store.put(made);
    };
    put(u"seen"_s, Phase::completed, there, true);
    put(u"new"_s, Phase::completed, there, false);
    put(u"new, its task deleted"_s, Phase::completed, gone, false);
    put(u"without AI"_s, Phase::failed, there, false);
    put(u"without AI, its task deleted"_s, Phase::failed, gone, false);
    put(u"failed"_s, Phase::failed, {}, false);
    put(u"being saved"_s, Phase::saving, gone, false);
    put(u"interrupted while it was saved"_s, Phase::paused, gone, false);
    store.removeDone({there});

    QStringList kept;
    for (const BackgroundWorkJob& job : reloaded()) kept.append(job.title);
    EXPECT_EQ(kept, QStringList({u"new"_s, u"without AI"_s, u"failed"_s, u"being saved"_s,
                                 u"interrupted while it was saved"_s}));
}

TEST_F(BackgroundWorkStoreTest, FollowsNoLink) {
    BackgroundWorkStore store(directory);
    store.put(job(u"old"_s));
    const std::vector<BackgroundWorkJob> jobs = store.jobs();
    const auto expectRefusal = [&](const QString& replaced) {
        const QString elsewhere = folder.path("elsewhere");
        ASSERT_TRUE(QFile::rename(replaced, elsewhere));
        ASSERT_TRUE(QFile::link(elsewhere, replaced));
        const auto before = folder.snapshot();
        EXPECT_THROW(store.put(job(u"new"_s)), RecoveryStoreError);
        EXPECT_EQ(folder.snapshot(), before);
        EXPECT_EQ(store.jobs(), jobs);
    };
    expectRefusal(folder.path(fileName));
    EXPECT_THROW(reloaded(), RecoveryStoreError);
    QFile::remove(folder.path("elsewhere"));
    expectRefusal(directory);
}

TEST_F(BackgroundWorkStoreTest, AChangeThatCanNotBeStoredDoesNotHappen) {
    BackgroundWorkStore store(directory);
    store.put(job(u"old"_s));
    const std::vector<BackgroundWorkJob> jobs = store.jobs();
    const auto files = folder.snapshot();

    withFailingCall(SYS_fsync, ENOSPC,
                    [&] { EXPECT_EQ(fileFailureOf([&] { store.put(job(u"new"_s)); }), FileError::Kind::system); });
    // A list that could not be loaded again would be lost with all its jobs.
    EXPECT_THROW(store.put(job(QString(16 << 20, u'x'))), RecoveryStoreError);
    EXPECT_EQ(store.jobs(), jobs);
    EXPECT_EQ(folder.snapshot(), files);
}

TEST_F(BackgroundWorkStoreTest, RemembersWhichResultsWereSeen) {
    BackgroundWorkStore store(directory);
    const QUuid task = QUuid::createUuid();
    BackgroundWorkJob made = job(u"made it"_s);
    made.resultID = task;
    BackgroundWorkJob organises = job(u"organises it"_s);
    organises.sourceTaskID = task;
    store.put(made);
    store.put(organises);

    store.recordCommittedResults({task});
    made.committedResultID = task;
    EXPECT_EQ(reloaded(), (std::vector{made, organises}));

    const auto identity = Files::identity(folder.path(fileName));
    store.recordCommittedResults({task, organises.id});
    EXPECT_EQ(Files::identity(folder.path(fileName)), identity);
}
