#pragma once

#include "Bundle/Library/TaskLibraryStore.h"
#include "Bundle/Trash/RecoveryStore.h"
#include "Core/Files/FileStatus.h"

/// Moves tasks from the library into the trash and back.
///
/// A task belongs to the library as long as its ZIP lies there, and to the trash from then on. So whatever ends a move
/// half-way, the task is whole in one of the two, and reconcileRecoveryTransactions() clears up the rest.
///
/// Lives on the interface thread, as the library does, which meanwhile refuses other changes. Only one move runs at a
/// time, however many tasks it takes along; another one throws RecoveryStoreError, `busy`.
class TaskLibraryRecovery {
  public:
    TaskLibraryRecovery(TaskLibraryStore& library, std::shared_ptr<RecoveryStore> trash)
        : library_(library), trash_(std::move(trash)) {
        library_.setTrash(trash_);
    }

    /// By the task: its new entry of the trash, or why it has none. Then it is back in the library, wherever possible,
    /// and the others have gone all the same.
    using Moved = std::map<QUuid, AsyncResult<RecoveryEntrySummary>>;
    Async<Moved> moveToRecovery(std::set<QUuid> taskIDs, Date now);
    /// Removes a task for good that the trash has no room for.
    Async<> deletePermanently(QUuid taskID);
    /// Returns the task, which is in its former place again. After a failure it is still in the trash.
    Async<VantleTaskRecord> restoreFromRecovery(QUuid entryID, Date now);

    /// The tasks in the library and in the trash; nothing while one of them can't be read. What belongs to a task may
    /// be removed only when it is in neither: what isn't there now may come back.
    Async<std::optional<std::set<QUuid>>> allTasks() const;

    /// Brings moves to an end that a crash or a failure has interrupted. Does nothing while a move runs. One that can't
    /// be ended does not hold up the others; its failure is thrown afterwards.
    Async<> reconcileRecoveryTransactions();

  private:
    Async<std::vector<RecoveryManifest>> interrupted() const;

    /// A task whose copy is in the trash
    struct Leaving {
        RecoveryManifest entry;
        FileIdentity archive;  ///< what was copied
        QString removed;       ///< what its ZIP is called until it is deleted: that takes time, and it may come back
        std::exception_ptr failure;  ///< null when it has left the library
    };
    Async<std::vector<Leaving>> copyToTrash(const std::set<QUuid>& taskIDs, Date now, Moved& failed) const;
    void takeOut(std::vector<Leaving>& tasks);
    void takeFiles(const Leaving& task) const;
    Async<> putBack(RecoveryWorkBundleSnapshot task, QString archivePath);

    /// Leaves the task where its ZIP is, and makes everything else agree.
    Async<> settle(RecoveryManifest entry);
    Async<bool> hasUnchangedArchive(RecoveryWorkBundleSnapshot task) const;
    bool isReplaceable(const VantleTaskRecord& task) const;
    void restoreRecord(const RecoveryWorkBundleSnapshot& task);
    Async<> keepEntries(std::vector<QUuid> entryIDs) const;
    Async<> removeEntry(QUuid entryID) const;
    Async<> release(QUuid entryID) const;

    TaskLibraryStore& library_;
    std::shared_ptr<RecoveryStore> trash_;
};
