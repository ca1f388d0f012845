#include "Bundle/Library/TaskLibraryError.h"
#include "Bundle/Library/TaskLibraryOrder.h"
#include "Bundle/Library/TaskLibraryRecovery.h"
#include "Core/Async/Background.h"
#include "Core/Uuid.h"
#include "Support/FakeClock.h"
#include "Support/FullDisk.h"
#include "Support/LibraryTasks.h"
#include "Support/RecoveryFailure.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <QThread>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

using Kind = RecoveryStoreError::Kind;

class TaskLibraryRecoveryTest : public testing::Test {
  protected:
    TaskLibraryRecoveryTest() {
        for (const uint number : {1, 2, 3, 4}) {
            runAsync(library->saveBuiltBundle(builtBundle(folder.path(), number), u"Task"_s,
                                              VantleTaskTitleOrigin::userProvided, std::nullopt));
        }
        library->setPinned(taskID(4), true);
    }

    void restart() {
        recovery.reset();
        library.emplace(clock, libraryFolder);
        trash = std::make_shared<RecoveryStore>(folder.path("trash"), folder.path("temporary"));
        recovery.emplace(*library, trash);
    }
    QUuid moveToTrash(uint number) {
        return runAsync(recovery->moveToRecovery({taskID(number)}, now)).at(taskID(number)).take().id;
    }
    void stage(const VantleTaskRecord& task) {
        const RecoveryLayoutHint place = TaskLibraryOrder::recoveryLayoutHint(task.id, library->layout());
        trash->stageWorkBundles({{task, *library->zipPath(task.id), place}}, now).front().take();
    }
    void restore(const QUuid& entry) { runAsync(recovery->restoreFromRecovery(entry, now)); }
    void reconcile() { runAsync(recovery->reconcileRecoveryTransactions()); }
    /// Changes something when the next move has made its first step, which it does beside this thread, and before it
    /// hears of that.
    void afterFirstStep(const std::function<bool()>& isMade, const std::function<void()>& change) {
        const auto wait = [=] {
            while (!isMade()) QThread::yieldCurrentThread();
            change();
        };
        const auto begin = [=, this] { QMetaObject::invokeMethod(&*library, wait, Qt::QueuedConnection); };
        QObject::connect(&*library, &TaskLibraryStore::isMutatingRecoveryTransactionChanged, &*library, begin,
                         Qt::SingleShotConnection);
    }

    std::vector<uint> tasks() const {
        std::vector<uint> numbers;
        for (const VantleTaskRecord& record : library->records()) numbers.push_back(record.id.data1);
        return numbers;
    }
    QString sidecar(uint number) const { return u"Task Library/"_s + uuidText(taskID(number)) + u".record.json"_s; }
    QString archive(uint number) const { return u"Task Library/"_s + VantleTaskRecord::archiveName(taskID(number)); }

    const TemporaryFolder folder;
    const QString libraryFolder = folder.path("Task Library");
    FakeClock clock;
    const Date now{std::chrono::seconds(1'750'000'000)};
    std::shared_ptr<RecoveryStore> trash =
        std::make_shared<RecoveryStore>(folder.path("trash"), folder.path("temporary"));
    std::optional<TaskLibraryStore> library{std::in_place, clock, libraryFolder};
    std::optional<TaskLibraryRecovery> recovery{std::in_place, *library, trash};
};

}  // namespace

TEST_F(TaskLibraryRecoveryTest, MovesTasksIntoTheTrashAndBackToTheirPlaces) {
    ASSERT_THAT(tasks(), ElementsAre(4, 3, 2, 1));
    const auto before = folder.snapshot();
    const QUuid pinned = moveToTrash(4);
    const QUuid second = moveToTrash(2);
    EXPECT_THAT(tasks(), ElementsAre(3, 1));
    EXPECT_THAT(trash->entries(now), SizeIs(2));
    EXPECT_FALSE(folder.snapshot().contains(archive(2)));
    EXPECT_FALSE(folder.snapshot().contains(sidecar(2)));
    EXPECT_THROW(moveToTrash(2), TaskLibraryError);

    restart();
    EXPECT_THAT(tasks(), ElementsAre(3, 1));
    restore(second);
    restore(pinned);
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 2, 1));
    EXPECT_THAT(library->layout().pinnedTaskIDs, ElementsAre(taskID(4)));
    EXPECT_THAT(trash->entries(now), IsEmpty());
    EXPECT_EQ(recoveryFailureOf([&] { restore(second); }), Kind::unsafePath);
    QDir().rmdir(folder.path("trash"));
    EXPECT_EQ(folder.snapshot(), before);
}

TEST_F(TaskLibraryRecoveryTest, MovesSeveralAtOnceAndLeavesThoseThatCanNotGo) {
    folder.makeLink("elsewhere", u"nothing"_s);
    QFile::remove(folder.path(sidecar(3)));
    folder.makeLink(sidecar(3), u"elsewhere"_s);
    int changes = 0;
    QObject::connect(&*library, &TaskLibraryStore::recordsChanged, [&] { ++changes; });
    const std::set<QUuid> chosen{taskID(1), taskID(2), taskID(3), taskID(4), taskID(5)};
    auto moved = runAsync(recovery->moveToRecovery(chosen, now));
    EXPECT_EQ(moved.size(), 5);
    EXPECT_THROW(moved.at(taskID(3)).take(), TaskLibraryError);
    EXPECT_THROW(moved.at(taskID(5)).take(), TaskLibraryError) << "there is none";
    EXPECT_THAT(tasks(), ElementsAre(3));
    EXPECT_EQ(changes, 1) << "the list moves once";
    QFile::remove(folder.path(sidecar(3)));
    restart();
    reconcile();
    for (const RecoveryEntrySummary& entry : trash->entries(now)) restore(entry.id);
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 2, 1));
}

TEST_F(TaskLibraryRecoveryTest, MakesRoomOnAFullDisk) {
    const QByteArray large(200'000, 'x');
    folder.write(archive(2), large);
    QUuid entry;
    withFilesLimitedTo(50'000, [&] { entry = moveToTrash(2); });
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 1));
    restore(entry);
    EXPECT_EQ(folder.read(archive(2)), large);
}

TEST_F(TaskLibraryRecoveryTest, DoesOneThingAtATime) {
    const QUuid entry = moveToTrash(1);
    AsyncScope scope;
    Async<VantleTaskRecord> restored = scope.run(recovery->restoreFromRecovery(entry, now));
    waitUntil([&] { return library->isMutatingRecoveryTransaction(); });
    EXPECT_EQ(recoveryFailureOf([&] { moveToTrash(2); }), Kind::busy);
    EXPECT_EQ(recoveryFailureOf([&] { library->setPinned(taskID(2), true); }), Kind::busy);
    reconcile();
    EXPECT_EQ(runAsync(std::move(restored)).id, taskID(1));
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 2, 1));
}

TEST_F(TaskLibraryRecoveryTest, ReturnsATaskThatTheLibraryCantLetGo) {
    const QString index = folder.path("Task Library/library-index.json");
    QFile::remove(index);
    folder.makeLink("Task Library/library-index.json", u"elsewhere"_s);
    const QByteArray content = folder.read(archive(2));
    EXPECT_THROW(moveToTrash(2), TaskLibraryError);
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 2, 1));
    EXPECT_EQ(folder.read(archive(2)), content);
    EXPECT_THAT(trash->entries(now), IsEmpty());

    QFile::remove(index);
    reconcile();
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 2, 1));
    EXPECT_THAT(trash->knownWorkBundleIDs(), IsEmpty());
}

TEST_F(TaskLibraryRecoveryTest, KeepsATaskThatAnotherProgramChangesOnItsWay) {
    const QString changed = folder.write("changed", "changed");
    afterFirstStep([&] { return !trash->knownWorkBundleIDs().empty(); },
                   [&] { std::rename(changed.toUtf8(), folder.path(archive(2)).toUtf8()); });
    EXPECT_EQ(recoveryFailureOf([&] { moveToTrash(2); }), Kind::changedEvidence);
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 2, 1));
    EXPECT_EQ(folder.read(archive(2)), "changed");
}

TEST_F(TaskLibraryRecoveryTest, TakesNothingBackThatChangesOnItsWay) {
    const QUuid entry = moveToTrash(2);
    const QString inTrash = u"trash/"_s + uuidText(entry);
    afterFirstStep(
        [&] { return folder.read(inTrash + u"/recovery.json"_s).contains("restoringWorkBundle"); },
        [&] { folder.write(inTrash + u"/work-bundle/"_s + VantleTaskRecord::archiveName(taskID(2)), "changed"); });
    EXPECT_EQ(recoveryFailureOf([&] { restore(entry); }), Kind::changedEvidence);
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 1));
    EXPECT_FALSE(QFileInfo::exists(folder.path(archive(2))));
}

TEST_F(TaskLibraryRecoveryTest, KeepsTheRecordOfTheLibraryWhenAnInterruptedMoveHasAnother) {
    VantleTaskRecord other = *library->find(taskID(2));
    other.title = u"Another"_s;
    stage(other);
    restart();
    reconcile();
    EXPECT_EQ(library->find(taskID(2))->title, u"Task");
}

TEST_F(TaskLibraryRecoveryTest, NeverReplacesWhatTheLibraryHas) {
    const QUuid entry = moveToTrash(2);
    folder.write(archive(2), "another");
    EXPECT_EQ(recoveryFailureOf([&] { restore(entry); }), Kind::alreadyExists);
    restart();
    EXPECT_EQ(recoveryFailureOf([&] { restore(entry); }), Kind::alreadyExists);
    EXPECT_EQ(folder.read(archive(2)), "another");

    QFile::remove(folder.path(archive(2)));
    library->reload();
    EXPECT_EQ(recoveryFailureOf([&] { restore(entry); }), Kind::alreadyExists) << "another task's record";
    EXPECT_THAT(trash->entries(now), SizeIs(1));
    QFile::remove(folder.path(sidecar(2)));
    restore(entry);
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 2, 1));
}

TEST_F(TaskLibraryRecoveryTest, NoticesAnArchiveThatAnotherProgramReplacesMeanwhile) {
    const auto replaceMeanwhile = [&](const QString& name, auto work) {
        const auto replace = [&] {
            endBackgroundWork(0, patience);  // the first look at it is over
            QFile::remove(folder.path(name));
            folder.write(name, "changed");
        };
        QObject::connect(&*library, &TaskLibraryStore::isMutatingRecoveryTransactionChanged, &*library, replace,
                         Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
        return recoveryFailureOf(work);
    };
    EXPECT_EQ(replaceMeanwhile(archive(2), [&] { moveToTrash(2); }), Kind::changedEvidence);
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 2, 1));
    EXPECT_EQ(folder.read(archive(2)), "changed");

    const QUuid entry = moveToTrash(3);
    const QString kept = QDir(folder.path()).relativeFilePath(trash->workBundleArchive(entry));
    EXPECT_EQ(replaceMeanwhile(kept, [&] { restore(entry); }), Kind::changedEvidence);
    EXPECT_THAT(tasks(), ElementsAre(4, 2, 1));
}

TEST_F(TaskLibraryRecoveryTest, IsNotHeldUpByWhatAnInterruptedMoveHasLeft) {
    const QByteArray left = folder.read(sidecar(2));
    const QUuid entry = moveToTrash(2);
    folder.write(sidecar(2), left);
    restore(entry);
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 2, 1));
}

TEST_F(TaskLibraryRecoveryTest, SettlesEveryInterruptedMoveThatItCan) {
    for (const uint number : {4, 3, 1}) stage(*library->find(taskID(number)));
    QFile::remove(folder.path(archive(3)));
    QFile::remove(folder.path(sidecar(4)));
    folder.makeLink(sidecar(4), u"elsewhere"_s);
    restart();
    EXPECT_THROW(reconcile(), TaskLibraryError);
    EXPECT_THAT(tasks(), ElementsAre(4, 2, 1));
    ASSERT_THAT(trash->entries(now), SizeIs(1));
    EXPECT_FALSE(QFileInfo::exists(folder.path(sidecar(3))));
    EXPECT_THAT(trash->knownWorkBundleIDs(), ElementsAre(taskID(3), taskID(4)));
    restore(trash->entries(now)[0].id);
    EXPECT_THAT(tasks(), ElementsAre(4, 3, 2, 1));

    QFile::remove(folder.path(sidecar(4)));
    reconcile();
    EXPECT_THAT(trash->knownWorkBundleIDs(), IsEmpty());
}

TEST_F(TaskLibraryRecoveryTest, RestoresATaskWhoseArchiveAnotherProgramHasBroughtBack) {
    const VantleTaskRecord record = *library->find(taskID(2));
    const QByteArray content = folder.read(archive(2));
    for (const bool restarts : {false, true}) {
        const QUuid entry = moveToTrash(2);
        folder.write(archive(2), content);
        if (restarts) restart();
        restore(entry);
        EXPECT_THAT(tasks(), ElementsAre(4, 3, 2, 1));
        EXPECT_EQ(*library->find(taskID(2)), record);
        EXPECT_THAT(trash->entries(now), IsEmpty());
    }
}

TEST_F(TaskLibraryRecoveryTest, GivesNoVersionNumberThatATaskInTheTrashHas) {
    const auto revise = [this](uint source, uint number) {
        const auto bundle = revisedBundle(folder.path(), number, u"Task"_s);
        return runAsync(library->saveDerivedBundle(bundle, taskID(source), std::nullopt)).revisionNumber;
    };
    EXPECT_EQ(revise(1, 5), 2);
    EXPECT_EQ(revise(5, 6), 3);
    const QUuid deleted = moveToTrash(6);
    restart();
    EXPECT_EQ(revise(1, 7), 4);
    EXPECT_EQ(revise(2, 8), 2) << "another recording";
    restore(deleted);
    EXPECT_EQ(revise(5, 9), 5);

    // Nobody is kept from saving.
    QDir(folder.path("trash")).removeRecursively();
    folder.write(u"trash"_s, "");
    EXPECT_EQ(revise(1, 10), 6);
}
