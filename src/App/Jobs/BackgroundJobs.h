#pragma once

#include "App/Activity.h"
#include "Bundle/Jobs/BackgroundWorkStore.h"
#include "Bundle/Library/TaskLibraryStore.h"
#include "Core/Async/Async.h"

/// The list of background jobs that the user sees. Every change is stored first; when that fails, nothing changes and
/// the caller gets the error. For the interface thread.
class BackgroundJobs : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")

  public:
    BackgroundJobs(Activity& activity, BackgroundWorkStore& store, const TaskLibraryStore& library);

    const std::vector<BackgroundWorkJob>& all() const { return jobs_; }
    /// Until the next change; nothing when there is no such job.
    const BackgroundWorkJob* find(const QUuid& id) const;
    /// Throws RecoveryStoreError `unsafePath` when there is no such job.
    BackgroundWorkJob get(const QUuid& id) const;
    /// True when the task of the job has left the library.
    bool isDetachedFromLibrary(const BackgroundWorkJob& job) const;
    /// The task that the job has made, while it is in the library. Until the next change there.
    const VantleTaskRecord* result(const BackgroundWorkJob& job) const;
    bool hasResultInLibrary(const BackgroundWorkJob& job) const { return result(job); }
    /// The task of a job that was interrupted right after the library had taken it; nothing when there is none. Throws
    /// RecoveryStoreError `unsafePath` for a task with another bundle than the job has made.
    Async<std::optional<VantleTaskRecord>> resultInLibrary(BackgroundWorkJob job) const;
    /// The recordings that are in the hands of a job, however often it has failed.
    std::set<QUuid> unfinishedRecordings() const;
    /// The tasks of the library that a job has made, or made anew, and that the user has not looked at yet.
    std::set<QUuid> unreadResults() const;

    /// Takes the stored jobs, after noting which of their results exist. `tasks` are all in the library and in the
    /// trash; nothing when that can't be known. On a full disk it is noted another time.
    void reload(const std::optional<std::set<QUuid>>& tasks);
    /// False as long as the stored ones can't be read.
    bool areKnown() const { return areKnown_; }
    /// Forgets those whose result was seen, or is neither in the library nor in the trash: `tasks` are all of these. On
    /// a full disk they stay until the next time.
    void removeDone(const std::set<QUuid>& tasks);
    /// Adds a job, or puts it in the place of the one with its id.
    void saveBackgroundJob(const BackgroundWorkJob& job);
    /// Throws like `get`. A result is noted with the version it has.
    void setBackgroundPhase(BackgroundWorkJob::Phase phase, const QUuid& id, const std::optional<QString>& error = {},
                            const std::optional<VantleTaskRecord>& result = {});
    /// The last step of a job that has made this task, see BackgroundWorkStore::endWithResult. If it was made from
    /// another one, what had failed with that is forgotten.
    void finish(const QUuid& id, const VantleTaskRecord& result);
    /// For a job that can never do what it is for.
    void remove(const QUuid& id);
    /// The recordings whose job has failed and made no task.
    std::set<QUuid> failedRecordings() const;
    /// Removes those jobs that are still failed.
    void removeFailed(std::set<QUuid> ids);
    /// For when nothing can be written: all jobs show as the next start would find them, and the user can go on with
    /// each. Those whose task exists are done.
    void pauseUnsaved();
    void markBackgroundResultDisplayed(const QUuid& taskID);

  Q_SIGNALS:
    void changed();

  private:
    void forgetFailures(const QUuid& taskID);
    void showStored();
    void show();

    Activity& activity_;
    BackgroundWorkStore& store_;
    const TaskLibraryStore& library_;
    std::vector<BackgroundWorkJob> jobs_;
    bool areKnown_ = false;
};
