#pragma once

#include "Core/Models/Capture/CaptureSessionResult.h"

/// A recording as it is stored beside its files: all that a CaptureSessionResult tells, with paths from the session
/// folder on, so that the folder may lie elsewhere when the recording is taken up again.
struct RecoveryCaptureSnapshot {
    /// Its `sourcePath` is not stored, and empty.
    struct Asset : CapturedAsset {
        void describe(JsonMembers& json);
    };

    RecoveryCaptureSnapshot() = default;
    /// Throws the RecoveryStoreError `unsafePath` when a file lies elsewhere than at its path in the session folder.
    RecoveryCaptureSnapshot(const CaptureSessionResult& capture, QString nameDraft, bool wasRerecording);

    /// The recording with its files in `folder`. Whether they exist is the caller's to check. Throws `unsafePath` when
    /// a stored path leads elsewhere.
    CaptureSessionResult capture(const QString& folder) const;

    SessionDescriptor descriptor;
    SessionCompleteness completeness{};
    CaptureStopReason stopReason{};
    std::vector<SessionEvent> events;
    std::vector<TranscriptSegment> transcript;
    std::vector<ContextSnapshot> contexts;
    std::vector<Asset> assets;
    std::vector<RiskFinding> riskFindings;
    std::vector<QString> failureReasons;
    std::optional<QString> audioRelativePath;
    std::vector<QString> warnings;
    BundleCapturePolicy capturePolicy;
    QString nameDraft;            ///< what the task was going to be called
    bool wasRerecording = false;  ///< thrown away to record the same again

    bool operator==(const RecoveryCaptureSnapshot&) const = default;
    void describe(JsonMembers& json);
};

/// A recording taken back out of the trash, to be named.
struct RestoredRecoveryCapture {
    CaptureSessionResult capture;
    QString nameDraft;
};
