#pragma once

#include "Bundle/Library/TaskLibraryFolder.h"
#include "Bundle/Library/WrittenArchives.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Models/Bundle/VantleBundleResult.h"
#include "Core/Time/Clock.h"

#include <QObject>

#include <memory>
#include <set>

class RecoveryStore;

/// The task library: every finished work bundle, in the order in which the user sees them.
///
/// There is one, on the interface thread, as long as the process lives, and nobody else changes its folder. Files come
/// first and the list follows, so it never shows what a restart would not find. TaskLibraryFolder does the work on the
/// disk and TaskLibraryOrder decides the places; the ways into the trash and back are transactions of their own.
///
/// A task of which only the ZIP is left is there at once under a name that is made up. Its own comes when the ZIP has
/// been read.
class TaskLibraryStore final : public QObject {
    Q_OBJECT

  public:
    /// Reads the folder. One that can't be read gives an empty library and a `loadFailure`. So does an empty one when
    /// the library is known to have tasks; nothing is written there then.
    TaskLibraryStore(Clock& clock, const QString& rootDirectory, bool hasTasks = false,
                     WrittenArchives written = WrittenArchives());
    /// What the last `reload` has thrown; null when all went well. As long as there is one, a task that is missing here
    /// may come back.
    const std::exception_ptr& loadFailure() const { return loadFailure_; }
    /// Takes the folder for the library, however empty it is. Throws as `reload` does.
    void beginAnew();

    const std::vector<VantleTaskRecord>& records() const { return records_; }
    const TaskLibraryLayout& layout() const { return layout_; }
    std::set<QUuid> taskIDs() const;
    /// Null when there is no such task. Valid until the records change.
    const VantleTaskRecord* find(const QUuid& id) const;
    /// The ZIP of a task; nothing when there is no such task or its file is gone.
    std::optional<QString> zipPath(const QUuid& id) const;
    /// Whether the library has written the task's ZIP, which has this hash. Another may tell agents what nobody sees.
    bool hasWritten(const QUuid& id, const QString& archiveSHA256) const;
    /// Once in a library that is older than this knowledge: finds out what it has written until now.
    Async<> recognizeWritten();

    /// Reads the folder again and repairs what is missing in it. After a failure to write, the list is nevertheless the
    /// one on the disk.
    void reload();

    /// A new task, first below the pinned ones. The bundle is copied, unless it lies in its place already.
    Async<VantleTaskRecord> saveBuiltBundle(VantleBundleResult bundle, QString title, VantleTaskTitleOrigin titleOrigin,
                                            std::optional<VantleDeliveryContext> deliveryContext);
    /// A new task in front of the one that it revises. The bundle is copied from outside the library folder.
    Async<VantleTaskRecord> saveDerivedBundle(VantleBundleRevisionResult bundle, QUuid sourceTaskID,
                                              std::optional<VantleTaskTitleOrigin> titleOrigin);

    void setPinned(const QUuid& id, bool isPinned);
    /// Moves tasks within the pinned group or within the other one; offsets count from its first task.
    void moveTasks(bool isPinned, const std::set<qsizetype>& fromOffsets, qsizetype toOffset);

    /// True while a task is on its way into the trash or back. Saving, pinning and moving then throw
    /// RecoveryStoreError, `busy`.
    bool isMutatingRecoveryTransaction() const { return isMutatingRecoveryTransaction_; }
    /// Waits until no task is.
    Async<> recoveryTransactionEnd();

    // For the transactions between the library and the trash:

    /// Where deleted tasks lie, whose version numbers are not given again.
    void setTrash(std::shared_ptr<const RecoveryStore> trash) { trash_ = std::move(trash); }
    const TaskLibraryFolder& folder() const { return folder_; }
    void setMutatingRecoveryTransaction(bool isMutating);
    /// Shows these records in this order, after their files were written.
    void show(const TaskLibraryLayout& layout, std::vector<VantleTaskRecord> records);

  Q_SIGNALS:
    void recordsChanged();
    void layoutChanged();
    void revised(const QUuid& sourceID, const QUuid& revisionID);  ///< the second task was made from the first
    void isMutatingRecoveryTransactionChanged();

  private:
    void prepareChange();
    void readAgain();
    void readFolder(bool isFirst);
    /// Begins to read the ZIPs of which nothing else is known.
    void completeLater(const std::vector<VantleTaskRecord>& records, const std::optional<TaskLibraryLayout>& layout);
    Async<> complete(std::set<QUuid> taskIDs);
    void requireLibrary() const;
    void refuseTaken(const QUuid& id) const;

    Async<std::vector<VantleTaskRecord>> tasksInTrash() const;
    Async<std::unique_ptr<StagedArchive>> staged(QString zipPath);
    void install(const VantleTaskRecord& record, StagedArchive& archive);
    VantleTaskRecord keepInPlace(const VantleTaskRecord& record);
    void showNew(const VantleTaskRecord& record);
    void arrange(const TaskLibraryLayout& layout);

    Clock& clock_;
    const TaskLibraryFolder folder_;
    WrittenArchives written_;
    std::shared_ptr<const RecoveryStore> trash_;  // may be null
    std::vector<VantleTaskRecord> records_;       // in the order of layout_
    TaskLibraryLayout layout_;
    bool hasTasks_;
    bool isLayoutUnread_ = false;  ///< the one on the disk may be another
    std::set<QUuid> unplaced_;     ///< tasks with made-up records that the stored layout does not name
    bool isMutatingRecoveryTransaction_ = false;
    std::exception_ptr loadFailure_;
    AsyncScope completion_;
};
