#pragma once

#include "Bundle/Library/TaskLibraryFolder.h"

#include <QSet>

#include <exception>

/// Finds every task of the library folder, whatever is missing of its records, and writes the sidecars that it had to
/// make or to complete.
class TaskLibraryScan {
  public:
    /// Throws FileError when the folder can't be listed. `now` dates a ZIP of which nothing else is known. The first
    /// scan of a process also removes what killed ones were writing.
    TaskLibraryScan(const TaskLibraryFolder& folder, Date now, bool isFirst);

    /// The newest first.
    const std::vector<VantleTaskRecord>& records() const { return records_; }
    std::vector<VantleTaskRecord> takeRecords() { return std::move(records_); }
    /// True when the index on the disk holds exactly these records.
    bool isIndexCurrent() const { return isIndexCurrent_; }
    /// The first sidecar that could not be written, which hides no task, or not be read, which hides only its own.
    const std::exception_ptr& failure() const { return failure_; }

  private:
    /// Whether the index knows less of a task than its sidecar.
    bool isOutdated(const VantleTaskRecord& record) const;
    /// True for the first record of a ZIP that is there.
    bool claimArchive(const VantleTaskRecord& record);
    void take(const VantleTaskRecord& record);
    void takeSidecar(const QUuid& id);
    void adopt(const QUuid& id, Date now);
    void inferTitleOrigin(VantleTaskRecord& record);
    void writeSidecar(const VantleTaskRecord& record);
    void rememberFailure();

    const TaskLibraryFolder& folder_;
    QSet<QUuid> archivesWithoutRecord_;
    std::vector<VantleTaskRecord> records_;
    bool isIndexCurrent_ = false;
    std::exception_ptr failure_;
};
