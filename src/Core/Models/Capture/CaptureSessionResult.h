#pragma once

#include "Core/Models/Bundle/BundlePolicies.h"
#include "Core/Models/Session/ContextSnapshot.h"
#include "Core/Models/Session/RiskFinding.h"
#include "Core/Models/Session/SessionCompleteness.h"
#include "Core/Models/Session/SessionDescriptor.h"
#include "Core/Models/Session/SessionEvent.h"
#include "Core/Models/Session/TranscriptSegment.h"

enum class CaptureStopReason { user, durationLimit, coreCollectorFailure, applicationTermination };

template <>
struct RawValues<CaptureStopReason> {
    static constexpr std::array texts{"user", "durationLimit", "coreCollectorFailure", "applicationTermination"};
};

/// One evidence file that a collector left in the session folder.
struct CapturedAsset {
    QString id;            ///< unique within the recording
    QString kind;          ///< a dotted name, such as "audio.original"
    QString sourcePath;    ///< absolute
    QString relativePath;  ///< inside the session folder, with "/"
    QString mimeType;
    std::optional<qint64> capturedAtMs;
    std::optional<QUuid> sourceEventID;
    std::vector<QString> derivedFrom;
    std::vector<QString> riskFindingRefs;

    bool operator==(const CapturedAsset&) const = default;
};

/// Everything that a stopped recording hands on.
struct CaptureSessionResult {
    SessionDescriptor descriptor;
    QString workingDirectory;  ///< the session folder, absolute
    SessionCompleteness completeness{};
    CaptureStopReason stopReason{};
    std::vector<SessionEvent> events;  ///< in the order of recording
    std::vector<TranscriptSegment> transcript;
    std::vector<ContextSnapshot> contexts;
    std::vector<CapturedAsset> assets;
    std::vector<RiskFinding> riskFindings;
    std::vector<QString> failureReasons;
    std::optional<QString> audioPath;  ///< the narration, absolute
    std::vector<QString> warnings;     ///< for whoever reads the recording itself
    BundleCapturePolicy capturePolicy;

    bool operator==(const CaptureSessionResult&) const = default;
};
