#pragma once

#include "Core/Models/Jobs/BackgroundWorkJob.h"

#include <mutex>
#include <set>

/// The background jobs, kept in one file so that they survive a restart.
///
/// Every change is on the disk before it shows in the list; when it can't be written, neither changes. A file that
/// can't be read is never overwritten: the store then refuses everything with the reason for which it could not load.
///
/// Any thread may call it. Failures are the RecoveryStoreError `unsafePath` (a link in the way, a job listed twice, a
/// list too large to be loaded again), FileErrors and JsonErrors.
class BackgroundWorkStore {
  public:
    /// Loads the jobs. Those that were being worked on are paused now. Never throws.
    explicit BackgroundWorkStore(const QString& directory);

    /// Free of links. Others keep files that belong to the jobs here.
    const QString& directory() const { return directory_; }

    /// In the order in which they were added.
    std::vector<BackgroundWorkJob> jobs() const;

    /// Adds a job, or puts it in the place of the one with its id.
    void put(const BackgroundWorkJob& job);
    /// Shows a job as the next start would find it, when what has become of it can't be written.
    void pauseUnsaved(const QUuid& id);
    /// Notes which results have been seen in the library or in the trash: `committedResultID`.
    void recordCommittedResults(const std::set<QUuid>& taskIDs);

  private:
    QString path() const;
    void load();
    void requireLoaded() const;
    void save(std::vector<BackgroundWorkJob> jobs);

    QString directory_;
    mutable std::mutex mutex_;
    std::vector<BackgroundWorkJob> jobs_;
    std::exception_ptr loadFailure_;
};
