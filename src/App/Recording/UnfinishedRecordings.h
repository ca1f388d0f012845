#pragma once

#include "App/Activity.h"
#include "App/Jobs/BackgroundWorker.h"
#include "App/Library/WorkbenchSelection.h"
#include "Bundle/Jobs/PendingTranscriptionStore.h"
#include "Core/Async/AsyncScope.h"

/// The recordings that are not yet tasks. Each is remembered on the disk from its end until the library has its work
/// bundle, so that neither quitting nor a crash loses it. For the interface thread.
class UnfinishedRecordings : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")

  public:
    UnfinishedRecordings(const Activity& activity, Notices& notices, std::shared_ptr<PendingTranscriptionStore> store,
                         BackgroundJobs& jobs, BackgroundWorker& worker, WorkbenchSelection& selection);

    /// Those that no background job works on: they wait for the user.
    const std::vector<PendingTranscriptionEntry>& pendingTranscriptions() const { return pendingTranscriptions_; }
    Async<> refreshPendingTranscriptions();
    /// All recordings that are to become tasks: those, and those that a job works on.
    std::set<QUuid> ids() const;

    /// Remembers a recording, or its new title or transcript. Throws what the store throws.
    Async<> save(CaptureSessionResult capture, QString title);
    /// Remembers a running recording. A failure is no matter: the next time is near.
    Async<> saveRunning(CaptureSessionResult soFar);
    /// Once at the start: those that were running when the last process ended wait for the user now, and nothing else
    /// is left lying about.
    Async<> recoverInterrupted();
    /// Removes the recordings of failed jobs whose time is over, and these jobs.
    Async<> removeExpired(Date now);
    /// Until when a failed job can be tried again; nothing when its recording is not going to be removed.
    std::optional<Date> keptUntil(const QUuid& id) const { return store_->places().keptUntil(id); }
    Async<PendingTranscriptionEntry> load(QUuid id) const;
    /// The library has it, or the user has thrown it away. A failure is no matter: it would only show up again.
    Async<> finish(QUuid id);

    /// Queues the job that makes the recording a task. Throws when that can't be stored; the recording stays.
    Async<> finalizeCaptureResult(CaptureSessionResult capture, QString title, std::optional<QUuid> recoveryEntryID);
    /// For a recording that can't be remembered now: it waits for the user all the same, as long as the application
    /// runs.
    Async<> keepUnsaved(CaptureSessionResult capture, QString title);
    /// Remembers those after all. Throws when that fails.
    Async<> saveUnsaved();

    /// Shows the recording that a background job works on.
    Q_INVOKABLE void showBackgroundJob(const QUuid& id);

  Q_SIGNALS:
    void changed();

  private:
    Async<> show(QUuid id);
    Async<> queue(CaptureSessionResult capture, QString title, std::optional<QUuid> recoveryEntryID);

    const Activity& activity_;
    Notices& notices_;
    const std::shared_ptr<PendingTranscriptionStore> store_;
    BackgroundJobs& jobs_;
    BackgroundWorker& worker_;
    WorkbenchSelection& selection_;
    std::vector<PendingTranscriptionEntry> pendingTranscriptions_;
    std::map<QUuid, PendingTranscriptionEntry> unsaved_;  ///< what the disk says of them is older
    AsyncScope work_;
};
