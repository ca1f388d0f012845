#pragma once

#include "App/Jobs/BackgroundJobs.h"
#include "App/Notices.h"
#include "App/Recording/NamingFlow.h"
#include "Bundle/Library/TaskLibraryRecovery.h"
#include "Core/Async/AsyncScope.h"

/// The trash, where deleted tasks and discarded recordings wait for seven days. For the interface thread.
class TrashFlow : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(Notices* notices READ notices CONSTANT)

  public:
    TrashFlow(Clock& clock, Activity& activity, TaskLibraryStore& library, TaskLibraryRecovery& recovery,
              std::shared_ptr<RecoveryStore> store, BackgroundJobs& jobs, NamingFlow& naming,
              QString captureRootDirectory);

    const std::vector<RecoveryEntrySummary>& recoveryEntries() const { return recoveryEntries_; }

    /// Ends what a crash has interrupted, removes entries whose time is over, and lists the others. Does nothing while
    /// the trash is in use.
    Async<> refreshRecoveryEntries();
    /// Refreshes now and every minute, as long as this object lives.
    void startRecoveryMaintenance();

    /// A task goes back to its place; a recording waits for its name again.
    Q_INVOKABLE void restoreRecoveryEntry(const QUuid& id);
    void permanentlyDeleteRecoveryEntries(const std::set<QUuid>& ids);

    Notices* notices() { return &notices_; }

  Q_SIGNALS:
    void recoveryEntriesChanged();

  private:
    Async<> maintain();
    Async<> list();
    /// Changes the trash, tells the user when that fails, and lists it again.
    Async<> change(Async<> work, QString failureTitle);
    Async<> restore(RecoveryEntrySummary entry);
    Async<> removeForGood(std::set<QUuid> ids);

    Clock& clock_;
    Activity& activity_;
    TaskLibraryStore& library_;
    TaskLibraryRecovery& recovery_;
    const std::shared_ptr<RecoveryStore> store_;
    BackgroundJobs& jobs_;
    NamingFlow& naming_;
    const QString captureRootDirectory_;

    Notices notices_;
    std::vector<RecoveryEntrySummary> recoveryEntries_;
    AsyncScope work_;
};
