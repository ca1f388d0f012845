#pragma once

#include "Core/Models/Capture/CaptureSessionResult.h"

/// One file to place in a work bundle: exactly what a collector says about a file of its own.
using BundleAssetSource = CapturedAsset;

/// What a work bundle is built from.
struct VantleBundleBuildRequest {
    SessionDescriptor session;
    QString title;
    std::vector<SessionEvent> events;
    std::vector<TranscriptSegment> transcript;
    std::vector<ContextSnapshot> contexts;
    std::vector<BundleAssetSource> assets;
    std::vector<RiskFinding> riskFindings;
    SessionCompleteness completeness{};
    std::vector<QString> failureReasons;
    std::optional<BundleCapturePolicy> capturePolicy;
    BundleTaskAssemblyPolicy taskAssemblyPolicy;
};
