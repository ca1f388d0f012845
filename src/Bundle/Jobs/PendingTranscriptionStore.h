#pragma once

#include "Bundle/Jobs/RecordingPlaces.h"
#include "Core/Models/Capture/CaptureSessionResult.h"

#include <mutex>
#include <set>

struct RecoveryCaptureSnapshot;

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
/// replaced nor removed. A recording that has lost pictures or sound is a partial one and tells so, see
/// RecordingLosses.
///
/// Any thread may call it. Failures are the RecoveryStoreError `unsafePath`, FileErrors and JsonErrors.
class PendingTranscriptionStore {
  public:
    explicit PendingTranscriptionStore(RecordingPlaces places);

    const RecordingPlaces& places() const { return places_; }

    /// Makes the recording a pending one, or gives it another title or transcript.
    void save(const CaptureSessionResult& capture, const QString& title) const;
    /// The recording is no longer pending. Its other files stay.
    void finish(const QUuid& id) const;

    /// Keeps what a running recording has so far. It is not pending, and the next call replaces it.
    void saveRunning(const CaptureSessionResult& soFar) const;
    /// Once at the start, so that every recording on the disk is either shown or gone: makes those pending that were
    /// running when the last process ended, and returns them; removes those that had only begun; and brings back those
    /// that were preserved for a job which no longer exists. `inHand` are the recordings that have a job.
    ///
    /// Returned are also those whose record is damaged or missing. What was kept while they ran takes its place or,
    /// without that, what their files tell, with `speechLocale`; a damaged record stays beside it.
    std::vector<CaptureSessionResult> recoverInterrupted(const std::set<QUuid>& inHand = {},
                                                         const QString& speechLocale = {}) const;

    /// Reads every pending recording; one that is damaged hides none of the others.
    PendingTranscriptionScan scan() const;
    std::vector<PendingTranscriptionEntry> entries() const { return scan().entries; }
    /// What the folder of a recording tells of it, wherever it lies now; nothing when that is damaged.
    static std::optional<RecoveryCaptureSnapshot> snapshotIn(const QString& folder);
    /// One pending recording, or a preserved one.
    PendingTranscriptionEntry entry(const QUuid& id) const;

  private:
    std::optional<CaptureSessionResult> recover(const QUuid& id, bool isInHand, const QString& speechLocale) const;
    std::optional<PendingTranscriptionEntry> read(const QUuid& id, const QString& folder) const;

    const RecordingPlaces places_;
    mutable std::mutex mutex_;
};
