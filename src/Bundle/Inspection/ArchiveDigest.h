#pragma once

#include "Bundle/Archive/VantleArchiveIO.h"

#include <future>
#include <memory>

/// The SHA-256 of an archive that is open.
///
/// It takes longer than to read the bundle with all its checks, and only those need it who make something new of the
/// bundle. So a thread in the background computes it, and stops when this object is gone.
class ArchiveDigest {
  public:
    explicit ArchiveDigest(std::shared_ptr<const VantleArchiveIO> archive);
    ~ArchiveDigest() { stop_.request_stop(); }
    ArchiveDigest(const ArchiveDigest&) = delete;
    ArchiveDigest& operator=(const ArchiveDigest&) = delete;

    /// Waits for it. Throws FileError, or `archiveChanged` when somebody wrote to the archive after it was opened.
    QString value() const { return value_.get(); }

  private:
    std::stop_source stop_;
    std::shared_future<QString> value_;
};
