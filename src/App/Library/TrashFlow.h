#pragma once

#include "App/Jobs/BackgroundJobs.h"
#include "App/Notices.h"
#include "App/Recording/NamingFlow.h"
#include "App/RetentionClock.h"
#include "Bundle/Library/TaskLibraryRecovery.h"
#include "Core/Async/AsyncScope.h"

/// The trash, where deleted tasks and discarded recordings wait for seven days. For the interface thread.
class TrashFlow : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(Notices* notices READ notices CONSTANT)
    Q_PROPERTY(int retentionDays READ retentionDays CONSTANT)
    /// Whether the notice tells of a task that is in the library again.
    Q_PROPERTY(bool hasRestoredTask READ hasRestoredTask NOTIFY recoveryRestoredTaskIDChanged)
    Q_PROPERTY(bool isLoadingPreview READ isLoadingPreview NOTIFY recoveryPreviewChanged)
    /// The entry whose files are being copied for the preview.
    Q_PROPERTY(QUuid loadingPreviewID READ loadingPreviewID NOTIFY recoveryPreviewChanged)

  public:
    TrashFlow(RetentionClock& clock, Activity& activity, TaskLibraryRecovery& recovery,
              std::shared_ptr<RecoveryStore> store, BackgroundJobs& jobs, NamingFlow& naming,
              QString captureRootDirectory);

    const std::vector<RecoveryEntrySummary>& recoveryEntries() const { return recoveryEntries_; }
    /// When they were listed; nothing before the first time.
    const std::optional<Date>& listedAt() const { return listedAt_; }

    /// Ends what a crash has interrupted, removes entries whose time is over, and lists the others. Does nothing while
    /// the trash is being changed.
    Async<> refreshRecoveryEntries();
    /// Refreshes now and every minute, as long as this object lives.
    void startRecoveryMaintenance();

    /// A task goes back to its place; a recording waits for its name again.
    Q_INVOKABLE void restoreRecoveryEntry(const QUuid& id);
    void permanentlyDeleteRecoveryEntries(const std::set<QUuid>& ids);

    /// Copies the files of an entry, to be looked at. The last preview goes away.
    Q_INVOKABLE void materializeRecoveryPreview(const QUuid& id);
    /// Removes the copies, also when they are still being made.
    Q_INVOKABLE void closeRecoveryPreview();
    /// Null when there is no preview, or not yet.
    const std::shared_ptr<const RecoveryPreviewSession>& recoveryPreviewSession() const {
        return recoveryPreviewSession_;
    }
    bool isLoadingPreview() const { return !loadingPreviewID_.isNull(); }
    const QUuid& loadingPreviewID() const { return loadingPreviewID_; }

    Notices* notices() { return &notices_; }
    static int retentionDays() { return RecoveryStore::retention.count(); }
    const std::optional<QUuid>& recoveryRestoredTaskID() const { return recoveryRestoredTaskID_; }
    bool hasRestoredTask() const { return recoveryRestoredTaskID_.has_value(); }

  Q_SIGNALS:
    /// Also when only time has passed.
    void recoveryEntriesChanged();
    void recoveryRestoredTaskIDChanged();
    void recoveryPreviewChanged();
    void deletedForGood(const std::set<QUuid>& taskIDs);  ///< by the user

  private:
    Async<> maintain();
    Async<> refresh();
    Async<> list();
    /// Changes the trash once no refresh is under way, tells the user when that fails, and lists it again.
    void change(Async<> work, const QString& failureTitle);
    Async<> carryOut(Async<> work, QString failureTitle);
    Async<> restore(RecoveryEntrySummary entry);
    Async<> removeForGood(std::set<QUuid> ids);
    void setRecoveryRestoredTaskID(std::optional<QUuid> id);
    Async<> loadPreview(QUuid id);
    void setPreview(const QUuid& loadingID, std::shared_ptr<const RecoveryPreviewSession> session);

    RetentionClock& clock_;
    Activity& activity_;
    TaskLibraryRecovery& recovery_;
    const std::shared_ptr<RecoveryStore> store_;
    BackgroundJobs& jobs_;
    NamingFlow& naming_;
    const QString captureRootDirectory_;

    Notices notices_;
    std::optional<QUuid> recoveryRestoredTaskID_;
    std::vector<RecoveryEntrySummary> recoveryEntries_;
    QUuid restoredEntry_;  ///< still in the list until that is made anew
    std::optional<Date> listedAt_;
    QUuid loadingPreviewID_;
    std::shared_ptr<const RecoveryPreviewSession> recoveryPreviewSession_;
    AsyncScope previewWork_;
    AsyncScope refresh_;
    AsyncScope work_;
};
