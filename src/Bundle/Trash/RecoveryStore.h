#pragma once

#include "Bundle/Trash/RecoveryEntries.h"
#include "Bundle/Trash/RecoveryPreviewSession.h"
#include "Core/Async/AsyncResult.h"

#include <mutex>
#include <set>

/// The trash: recordings thrown away before they became tasks, and tasks deleted from the library. Both can be
/// restored for some days.
///
/// Nothing enters the trash or leaves it that was not compared with the original, byte for byte. A damaged entry stays
/// where it is and never hides the others. Failures are RecoveryStoreErrors and FileErrors.
///
/// The functions may read and write gigabytes, and wait for each other: run them in the background, with a shared
/// pointer to the store. Any thread may call them.
class RecoveryStore {
  public:
    /// How long the trash keeps what it holds.
    static constexpr std::chrono::days retention{7};

    RecoveryStore(const QString& folder, QString temporaryFolder);

    /// What the user sees in the trash, the latest first. Removes entries whose time is over.
    std::vector<RecoveryEntrySummary> entries(Date pruningAt);
    std::shared_ptr<const RecoveryPreviewSession> materializePreview(const QUuid& id, Date now,
                                                                     const StopCheck& check = {}) const;
    /// Stops at the first entry that can't be deleted.
    void permanentlyDelete(const std::set<QUuid>& ids);

    /// Moves a recording into the trash. It must lie in `allowedCaptureRoot` itself.
    RecoveryEntrySummary archiveCapture(const CaptureSessionResult& capture, const QString& nameDraft,
                                        bool wasRerecording, const QString& allowedCaptureRoot, const QString& title,
                                        Date now);
    /// Removes a recording for good that the trash has no room for, with the entry from which it was restored, if any.
    void deleteCapture(const QUuid& sessionID, const QString& allowedCaptureRoot, const std::optional<QUuid>& entryID);
    /// Once at the start: removes what a crash has left among the captures of recordings that had reached the trash or
    /// were on their way back.
    void finishArchiving(const QString& captureRoot);
    /// Once at the start: of these recordings, which wait to become tasks, some came from the trash. Their entries are
    /// in use again, as after restoreCapture; returns them by recording.
    std::map<QUuid, QUuid> holdRestored(const std::set<QUuid>& sessionIDs);
    /// Copies a recording back. Its entry stays in the trash, in use and hidden, until one of the next two is called.
    RestoredRecoveryCapture restoreCapture(const QUuid& id, const QString& captureRoot, Date now);
    /// Removes the entry of a restored recording if the work bundle made from it has all its files. Otherwise, and
    /// after a failure, the trash shows it again.
    bool consumeRestoredCapture(const QUuid& id, const QString& savedBundlePath, const QUuid& expectedBundleID,
                                const StopCheck& check = {});
    /// Removes the entry of a restored recording.
    void consumeRestoredCapture(const QUuid& id);

    // Tasks move in two phases, because the library has to do its part in between; TaskLibraryRecovery calls these.
    // An entry whose move is under way is in use, which nobody else may disturb. After a crash it is interrupted.

    struct WorkBundleDeletion {
        VantleTaskRecord record;
        QString archivePath;
        RecoveryLayoutHint layoutHint;
    };
    /// Phase one of deleting tasks: makes an entry for each with a copy of its archive. Several at once: the disk takes
    /// its time for each. The results are in the same order, and so are the dates of the entries, from `now` on.
    std::vector<AsyncResult<RecoveryManifest>> stageWorkBundles(const std::vector<WorkBundleDeletion>& tasks, Date now);
    /// Makes the entries ordinary ones: the tasks are deleted, or were not restored. One that can't be changed does not
    /// hold up the others; its failure is thrown afterwards.
    void finishWorkBundleDeletions(const std::vector<QUuid>& ids);
    struct WorkBundleRestore {
        RecoveryWorkBundleSnapshot snapshot;
        QString archivePath;  ///< to be copied
    };
    /// Phase one of restoring a task.
    WorkBundleRestore beginWorkBundleRestore(const QUuid& id, Date now);
    /// Removes the entry: the task is restored, or was not deleted.
    void discardWorkBundleEntry(const QUuid& id);
    /// Ends the move and leaves the entry as it is.
    void releaseWorkBundleEntry(const QUuid& id);

    /// The verified archive of an entry in any state.
    QString workBundleArchive(const QUuid& id) const;
    std::vector<RecoveryManifest> interruptedWorkBundleTransactions() const;
    /// The tasks that lie in the trash, whatever the state of their entries.
    std::vector<VantleTaskRecord> knownWorkBundles() const;
    std::set<QUuid> knownWorkBundleIDs() const;
    /// All that the trash keeps of them, which takes longer to read.
    std::vector<RecoveryWorkBundleSnapshot> knownSnapshots() const;

  private:
    RecoveryManifest stage(const WorkBundleDeletion& task, Date now) const;
    void requireUnused(const RecoveryManifest& manifest) const;
    /// An entry that may be shown and restored now.
    RecoveryManifest readyManifest(const QUuid& id, Date now) const;
    RecoveryManifest restoredManifest(const QUuid& id) const;
    void release(const QUuid& id);

    RecoveryEntries entries_;
    QString temporaryFolder_;
    mutable std::mutex mutex_;
    std::set<QUuid> inUse_;
};
