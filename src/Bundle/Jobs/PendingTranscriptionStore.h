#pragma once

#include "Core/Models/Capture/CaptureSessionResult.h"

#include <mutex>

/// A recording that waits to be named, transcribed or packaged.
struct PendingTranscriptionEntry {
    QUuid id;       ///< of the recording, and of its background job
    QString title;  ///< empty until the task is named
    CaptureSessionResult capture;
};

struct PendingTranscriptionScan {
    std::vector<PendingTranscriptionEntry> entries;  ///< the oldest recording first
    int unreadableCount = 0;                         ///< recordings that are damaged or unsafe to read
};

/// Finds unfinished recordings again after a restart, by a file that each has in its session folder.
///
/// Nothing outside that folder is ever read or written, and no link is followed. A file that can't be read is neither
/// replaced nor removed.
///
/// Any thread may call it. Failures are the RecoveryStoreError `unsafePath`, FileErrors and JsonErrors.
class PendingTranscriptionStore {
  public:
    /// The folder of all session folders, free of links. It may be missing.
    explicit PendingTranscriptionStore(const QString& captureRoot);

    /// Makes the recording a pending one, or gives it another title or transcript.
    void save(const CaptureSessionResult& capture, const QString& title) const;
    /// The recording is no longer pending. Its other files stay.
    void finish(const QUuid& id) const;

    /// Keeps what a running recording has so far. It is not pending, and the next call replaces it.
    void saveRunning(const CaptureSessionResult& soFar) const;
    /// Once at the start: makes those recordings pending that were running when the last process ended, and returns
    /// them.
    std::vector<CaptureSessionResult> recoverInterrupted() const;

    /// Reads every pending recording; one that is damaged hides none of the others.
    PendingTranscriptionScan scan() const;
    std::vector<PendingTranscriptionEntry> entries() const { return scan().entries; }
    /// One pending recording. Files may be missing only from one that was never complete, and only when that is
    /// allowed.
    PendingTranscriptionEntry entry(const QUuid& id, bool allowMissingAssets) const;

  private:
    QString markerPath(const QString& folderName) const;
    QString runningPath(const QString& folderName) const;
    QString markerPath(const CaptureSessionResult& capture) const;
    std::optional<PendingTranscriptionEntry> read(const QString& folderName, bool allowMissingAssets) const;

    const QString root_;
    mutable std::mutex mutex_;
};
