#pragma once

#include "Bundle/Build/BundledRecording.h"
#include "Bundle/Build/ContextContract/BundleContextContract.h"
#include "Bundle/VisualEvidence/AgentVisualEvidencePlan.h"
#include "Core/Models/Bundle/BundleManifest.h"
#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Core/Models/Session/AssetRecord.h"

/// What one new work bundle holds and tells. VantleBundleBuilder finds it out, and BundleDocuments writes it down.
struct BundleContents {
    QUuid bundleID;
    BundledRecording recording;
    AgentVisualEvidencePlan visualEvidence;
    std::vector<AssetRecord> assets;  ///< by path
    std::vector<FocusSpeechAssociation> associations;
    std::vector<RiskFinding> riskFindings;
    BundleContextContract contract;
    std::vector<QString> failureReasons;  ///< what keeps the bundle from being complete
    BundleCaptureCompleteness captureCompleteness;
    BundleTaskDocument task;

    /// When the recording ended. Every file of the bundle has this date.
    Date createdAt() const { return recording->session.endedAt.value_or(recording->session.startedAt); }
};
