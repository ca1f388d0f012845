#include "Bundle/Library/TaskLibraryRecovery.h"

#include "Bundle/Library/ArchiveRecords.h"
#include "Bundle/Library/TaskLibraryError.h"
#include "Bundle/Library/TaskLibraryOrder.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Async/Background.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Files/VantleFileHash.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Kind = RecoveryStoreError::Kind;

/// Keeps everybody else from changing the library.
class Transaction {
  public:
    explicit Transaction(TaskLibraryStore& library) : library_(library) {
        if (library.isMutatingRecoveryTransaction()) throw RecoveryStoreError(Kind::busy);
        library.setMutatingRecoveryTransaction(true);
    }
    ~Transaction() { library_.setMutatingRecoveryTransaction(false); }
    Q_DISABLE_COPY_MOVE(Transaction)

  private:
    TaskLibraryStore& library_;
};

}  // namespace

Async<TaskLibraryRecovery::Moved> TaskLibraryRecovery::moveToRecovery(std::set<QUuid> taskIDs, Date now) {
    const Transaction transaction(library_);
    Moved moved;
    std::vector<Leaving> leaving = co_await copyToTrash(taskIDs, now, moved);
    takeOut(leaving);
    // Whatever fails from here on is left to the next reconciliation.
    std::vector<QUuid> kept;
    for (const auto& [entry, archive, removed, failure] : leaving) {
        const QUuid id = entry.workBundle->record.id;
        if (!failure) {
            kept.push_back(entry.id);
            moved.emplace(id, entry.summary());
            continue;
        }
        ignoringErrors([&] { Files::move(removed, library_.folder().archivePath(id)); });
        co_await settle(entry).result();
        moved.emplace(id, failure);
    }
    if (kept.size() < leaving.size()) ignoringErrors([this] { library_.reload(); });
    co_await keepEntries(kept).result();
    co_await inBackground([trash = trash_, leaving](const std::stop_token&) {
        for (const Leaving& task : leaving) {
            trash->releaseWorkBundleEntry(task.entry.id);
            if (!task.failure) ignoringErrors([&] { Files::remove(task.removed); });
        }
    });
    co_return moved;
}

Async<std::vector<TaskLibraryRecovery::Leaving>> TaskLibraryRecovery::copyToTrash(const std::set<QUuid>& taskIDs,
                                                                                  Date now, Moved& failed) const {
    std::vector<RecoveryStore::WorkBundleDeletion> tasks;
    std::vector<FileIdentity> archives;
    for (const QUuid& id : taskIDs) {
        const auto path = library_.zipPath(id);
        if (const auto archive = path ? Files::identity(*path) : std::nullopt) {
            tasks.push_back({.record = *library_.find(id), .archivePath = *path});
            archives.push_back(*archive);
        } else {
            failed.emplace(id, std::make_exception_ptr(TaskLibraryError::taskNotFound(id)));
        }
    }
    const auto stage = [trash = trash_, tasks, layout = library_.layout(), now](const std::stop_token&) mutable {
        // As if they left one after the other: the trash lists the last one first, and restored in that order, each
        // finds its place.
        for (RecoveryStore::WorkBundleDeletion& task : tasks) {
            task.layoutHint = TaskLibraryOrder::recoveryLayoutHint(task.record.id, layout);
            std::erase(layout.orderedTaskIDs, task.record.id);
            std::erase(layout.pinnedTaskIDs, task.record.id);
        }
        return trash->stageWorkBundles(tasks, now);
    };
    std::vector<AsyncResult<RecoveryManifest>> entries = co_await inBackground(stage);
    std::vector<Leaving> copied;
    for (std::size_t i = 0; i < tasks.size(); ++i) {
        if (const auto failure = entries[i].error()) {
            failed.emplace(tasks[i].record.id, failure);
        } else {
            copied.push_back({entries[i].take(), archives[i], Paths::unfinished(tasks[i].archivePath), nullptr});
        }
    }
    co_return copied;
}

Async<> TaskLibraryRecovery::deletePermanently(QUuid taskID) {
    const Transaction transaction(library_);
    const auto path = library_.zipPath(taskID);
    if (!path) throw TaskLibraryError::taskNotFound(taskID);
    const TaskLibraryFolder& folder = library_.folder();
    const QString removed = Paths::unfinished(*path);
    Files::move(*path, removed);
    // From here on the task is gone. What follows needs the room that it leaves, and is otherwise done at the next
    // start.
    co_await inBackground([removed](const std::stop_token&) { Files::remove(removed); }).result();
    const std::vector<VantleTaskRecord> others = TaskLibraryOrder::without(taskID, library_.records());
    const TaskLibraryLayout layout = TaskLibraryOrder::sanitizedLayout(library_.layout(), others);
    ignoringErrors([&] {
        folder.removeSidecar(taskID);
        folder.persistIndex(others);
        folder.persistLayout(layout);
    });
    library_.show(layout, others);
}

void TaskLibraryRecovery::takeOut(std::vector<Leaving>& tasks) {
    std::set<QUuid> gone;
    for (Leaving& task : tasks) {
        task.failure = AsyncResult<void>::of([&] { takeFiles(task); }).error();
        if (!task.failure) gone.insert(task.entry.workBundle->record.id);
    }
    if (gone.empty()) return;
    const auto showOthers = [&] {
        std::vector<VantleTaskRecord> others = library_.records();
        std::erase_if(others, [&](const VantleTaskRecord& record) { return gone.contains(record.id); });
        const TaskLibraryLayout layout = TaskLibraryOrder::sanitizedLayout(library_.layout(), others);
        library_.folder().persistIndex(others);
        library_.folder().persistLayout(layout);
        library_.show(layout, others);
    };
    const std::exception_ptr failure = AsyncResult<void>::of(showOthers).error();
    for (Leaving& task : tasks) {
        if (!task.failure) task.failure = failure;
    }
}

void TaskLibraryRecovery::takeFiles(const Leaving& task) const {
    const VantleTaskRecord& record = task.entry.workBundle->record;
    const TaskLibraryFolder& folder = library_.folder();
    const QString path = folder.archivePath(record.id);
    const VantleTaskRecord* const current = library_.find(record.id);
    const auto now = Files::identity(path);
    if (!current || *current != record || !now || !now->hasSameContent(task.archive)) {
        throw RecoveryStoreError(Kind::changedEvidence);
    }
    const QString sidecar = folder.sidecarPath(record.id);
    if (Files::exists(sidecar) && !folder.isSafeRegularLibraryFile(sidecar)) {
        throw TaskLibraryError::unsafeLibraryEntry(sidecar);
    }
    Files::move(path, task.removed, Storage::temporary);
    folder.removeSidecar(record.id);
}

Async<VantleTaskRecord> TaskLibraryRecovery::restoreFromRecovery(QUuid entryID, Date now) {
    const Transaction transaction(library_);
    const auto begin = [trash = trash_, entryID, now](const std::stop_token&) {
        return trash->beginWorkBundleRestore(entryID, now);
    };
    const RecoveryStore::WorkBundleRestore restore = co_await inBackground(begin);
    AsyncResult<void> outcome = co_await putBack(restore.snapshot, restore.archivePath).result();
    // An entry that can't be changed is left to the next reconciliation.
    co_await (outcome.error() ? keepEntries({entryID}) : removeEntry(entryID)).result();
    co_await release(entryID);
    if (outcome.error()) ignoringErrors([this] { library_.reload(); });
    outcome.take();
    co_return restore.snapshot.record;
}

Async<> TaskLibraryRecovery::putBack(RecoveryWorkBundleSnapshot task, QString archivePath) {
    const QUuid id = task.record.id;
    const TaskLibraryFolder& folder = library_.folder();
    if (library_.find(id) || Files::exists(folder.archivePath(id))) {
        // An interrupted move or another program may have brought it back.
        const bool isBack = isReplaceable(task.record) && co_await hasUnchangedArchive(task);
        if (!isBack) throw RecoveryStoreError(Kind::alreadyExists);
        restoreRecord(task);
        co_return;
    }
    // One that an interrupted move has left is no other task.
    if (folder.loadSidecar(id) == task.record) folder.removeSidecar(id);
    if (Files::exists(folder.sidecarPath(id))) throw RecoveryStoreError(Kind::alreadyExists);

    const auto copy = [archivePath, sha256 = task.archiveSHA256,
                       folder = folder.rootDirectory()](std::stop_token stop) {
        auto archive = std::make_unique<StagedArchive>(archivePath, folder, stop);
        const QString copied = VantleFileHash::hexDigest(archive->path(), stop);
        if (copied != sha256) throw RecoveryStoreError(Kind::changedEvidence);
        return archive;
    };
    const std::unique_ptr<StagedArchive> archive = co_await inBackground(copy);
    std::vector<VantleTaskRecord> records = library_.records();
    const TaskLibraryLayout layout = TaskLibraryOrder::layoutByRestoring(id, task.layoutHint, library_.layout());
    // Until the ZIP has its name, the layout names a task that nobody misses.
    folder.persistLayout(layout);
    folder.commitDerivedRecordTransaction(task.record, *archive, records);
    records.push_back(task.record);
    library_.show(layout, records);
}

Async<std::optional<std::set<QUuid>>> TaskLibraryRecovery::allTasks() const {
    std::set<QUuid> all = library_.taskIDs();  // one may move into the trash just after that was read
    auto inTrash = co_await inBackground([trash = trash_](const std::stop_token&) {
                       return trash->knownWorkBundleIDs();
                   }).result();
    if (inTrash.error() || library_.loadFailure()) co_return std::nullopt;
    all.merge(inTrash.take());
    all.merge(library_.taskIDs());
    co_return all;
}

Async<> TaskLibraryRecovery::reconcileRecoveryTransactions() {
    // There is hardly ever one, and looking for it must not keep the user from changing the library.
    if ((co_await interrupted()).empty() || library_.isMutatingRecoveryTransaction()) co_return;
    const Transaction transaction(library_);
    std::exception_ptr failure;
    for (const RecoveryManifest& entry : co_await interrupted()) {
        const AsyncResult<void> outcome = co_await settle(entry).result();
        if (!failure) failure = outcome.error();
    }
    library_.reload();
    if (failure) std::rethrow_exception(failure);
}

Async<std::vector<RecoveryManifest>> TaskLibraryRecovery::interrupted() const {
    return inBackground(
        [trash = trash_](const std::stop_token&) { return trash->interruptedWorkBundleTransactions(); });
}

Async<> TaskLibraryRecovery::settle(RecoveryManifest entry) {
    const RecoveryWorkBundleSnapshot& task = *entry.workBundle;
    const QUuid id = task.record.id;
    if (co_await hasUnchangedArchive(task) && isReplaceable(task.record)) {
        restoreRecord(task);
        co_await removeEntry(entry.id);
        co_return;
    }
    const TaskLibraryFolder& folder = library_.folder();
    const bool isTaskGone = !Files::exists(folder.archivePath(id));
    if (isTaskGone && folder.loadSidecar(id) == task.record) folder.removeSidecar(id);
    co_await keepEntries({entry.id});
}

Async<bool> TaskLibraryRecovery::hasUnchangedArchive(RecoveryWorkBundleSnapshot task) const {
    const auto compare = [path = library_.folder().archivePath(task.record.id),
                          sha256 = task.archiveSHA256](const std::stop_token& stop) {
        bool isUnchanged = false;
        ignoringErrors([&] { isUnchanged = VantleFileHash::hexDigest(path, stop) == sha256; });
        return isUnchanged;
    };
    return inBackground(compare);
}

bool TaskLibraryRecovery::isReplaceable(const VantleTaskRecord& task) const {
    const VantleTaskRecord* const current = library_.find(task.id);
    return !current || *current == task || ArchiveRecords::isFromArchive(*current);
}

void TaskLibraryRecovery::restoreRecord(const RecoveryWorkBundleSnapshot& task) {
    std::vector<VantleTaskRecord> records = TaskLibraryOrder::without(task.record.id, library_.records());
    records.push_back(task.record);
    const TaskLibraryLayout layout =
        TaskLibraryOrder::layoutByRestoring(task.record.id, task.layoutHint, library_.layout());
    library_.folder().writeSidecar(task.record);
    library_.folder().persistIndex(records);
    library_.folder().persistLayout(layout);
    library_.show(layout, records);
}

Async<> TaskLibraryRecovery::keepEntries(std::vector<QUuid> entryIDs) const {
    return inBackground(
        [trash = trash_, entryIDs](const std::stop_token&) { trash->finishWorkBundleDeletions(entryIDs); });
}

Async<> TaskLibraryRecovery::removeEntry(QUuid entryID) const {
    return inBackground([trash = trash_, entryID](const std::stop_token&) { trash->discardWorkBundleEntry(entryID); });
}

Async<> TaskLibraryRecovery::release(QUuid entryID) const {
    return inBackground([trash = trash_, entryID](const std::stop_token&) { trash->releaseWorkBundleEntry(entryID); });
}
