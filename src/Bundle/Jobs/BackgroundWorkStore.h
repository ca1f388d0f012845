#pragma once

#include "Core/Models/Jobs/BackgroundWorkJob.h"

#include <mutex>
#include <set>

/// The background jobs, kept in one file so that they survive a restart.
///
/// Every change is on the disk before it shows in the list; when it can't be written, neither changes. A damaged file
/// is kept under another name, and the list begins anew. One that can't be read at all, or is a link, is left alone:
/// the store then refuses everything with the reason for which it could not load.
///
/// Any thread may call it. Failures are the RecoveryStoreError `unsafePath` (a link in the way, a job listed twice, a
/// list too large to be loaded again) and FileErrors.
class BackgroundWorkStore {
  public:
    /// Loads the jobs. Those that were being worked on are paused now. Never throws.
    explicit BackgroundWorkStore(const QString& directory);

    /// Free of links. Others keep files that belong to the jobs here.
    const QString& directory() const { return directory_; }

    /// The name under which a damaged file was kept by this object.
    const std::optional<QString>& damagedFile() const { return damagedFile_; }

    /// How a job ends whose task exists: if something went wrong on the way, it counts as failed all the same and still
    /// tells what.
    static BackgroundWorkJob::Phase endWithResult(const BackgroundWorkJob& job);

    /// In the order in which they were added.
    std::vector<BackgroundWorkJob> jobs() const;

    /// Adds a job, or puts it in the place of the one with its id.
    void put(const BackgroundWorkJob& job);
    /// Removes those that are there.
    void remove(const std::set<QUuid>& ids);
    /// Shows the jobs as the next start would find them, when what has become of one can't be written: paused, or
    /// at their end when their result is among these tasks.
    void pauseUnsaved(const std::set<QUuid>& taskIDs);
    /// Notes which results have been seen in the library or in the trash: `committedResultID`.
    void recordCommittedResults(const std::set<QUuid>& taskIDs);
    /// Forgets the jobs that have nothing more to tell: their result was seen, or it is not among these tasks any more.
    void removeDone(const std::set<QUuid>& taskIDs);
    /// Removes the files that jobs have kept here, named after them, once the job has ended for good or its task is
    /// neither in the library nor in the trash. What can't be removed stays until the next time.
    void removeUnneededFiles(const std::set<QUuid>& taskIDs) const;

  private:
    QString path() const;
    void load();
    void setDamagedFileAside();
    void requireLoaded() const;
    void save(std::vector<BackgroundWorkJob> jobs);

    QString directory_;
    mutable std::mutex mutex_;
    std::vector<BackgroundWorkJob> jobs_;
    std::exception_ptr loadFailure_;
    std::optional<QString> damagedFile_;
};
