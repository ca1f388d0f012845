#pragma once

#include "Core/Models/Bundle/BundlePolicies.h"

/// How the screen of a recording is sampled, compared and kept. The initial values are those of every recording.
struct ScreenCapturePolicy {
    static constexpr int greatestPictureWidth = 1280;  ///< in pixels; wider screens are scaled down to it

    QString identifier = QStringLiteral("brivanta-screen-capture");
    qint64 version = 4;
    qint64 sampleIntervalMs = 1000;
    qint64 maximumFramesPerDisplay = 15;
    qint64 ringDHashDuplicateThreshold = 3;
    qint64 crossTimeCandidateDHashThreshold = 8;  ///< only noted in the recording
    qint64 likelyStaticDHashMinimum = 4;
    qint64 likelyStaticDHashMaximum = 6;
    double staticStructuralSimilarityThreshold = 0.995;
    double likelyStaticStructuralSimilarityThreshold = 0.985;
    double staticChangedPixelRatioThreshold = 0.005;
    double likelyStaticChangedPixelRatioThreshold = 0.005;
    qint64 changedPixelLumaThreshold = 12;
    qint64 comparisonSampleWidth = 96;
    qint64 comparisonSampleHeight = 54;
    qint64 metadataHeartbeatIntervalMs = 15'000;
    qint64 visualHeartbeatIntervalMs = 60'000;
    qint64 agentVisualEventGridMs = 500;                   ///< only noted; AgentVisualEvidencePlanner has what holds
    qint64 agentVisualWorkingSetTargetBytes = 16'777'216;  ///< the same
    qint64 activeWithoutKeyframeIntervalMs = 15'000;
    qint64 activeChangeSampleCountThreshold = 3;
    qint64 activeChangeMaximumGapMs = 2500;
    /// Only noted in the recording.
    QString canonicalReuseAlgorithm = QStringLiteral("display-size-rgba8-sha256-or-deterministic-perceptual-v2");
    bool retainAllSemanticObservations = true;  ///< only noted, and so is the next one
    bool forceFinalObservation = true;
    bool nearDuplicateAssetReuseEnabled = true;

    /// The form in which the policy travels with the recording.
    BundleCapturePolicy bundlePolicy() const;

    bool operator==(const ScreenCapturePolicy&) const = default;
    void describe(JsonMembers& json);
};
