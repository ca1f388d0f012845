#include "Capture/Screen/ScreenCapturePolicy.h"

#include "Core/Json/JsonRecord.h"

BundleCapturePolicy ScreenCapturePolicy::bundlePolicy() const {
    // What holds for every policy: how the comparison works and what it has no signals for.
    JSONValue::Object parameters{
        {QStringLiteral("crossTimeCandidateDHashEnabled"), false},
        {QStringLiteral("crossTimeCandidateDHashSemantics"), QStringLiteral("research-reference-not-applied")},
        {QStringLiteral("crossTimeCandidateMayEstablishEquivalence"), false},
        {QStringLiteral("agentVisualWorkingSetTargetMiB"),
         static_cast<double>(agentVisualWorkingSetTargetBytes) / (1024 * 1024)},
        {QStringLiteral("agentVisualWorkingSetOverflowBehavior"),
         QStringLiteral("retain-required-and-report-over-budget")},
        {QStringLiteral("structuralSimilarityAlgorithm"), QStringLiteral("global-luma-ssim")},
        {QStringLiteral("changedPixelComparison"), QStringLiteral("downsampled-luma-absolute-difference")},
        {QStringLiteral("semanticSignalPolicy"), QStringLiteral("all-required-for-perceptual-reuse")},
        {QStringLiteral("comparisonScope"), QStringLiteral("same-display-window-and-display-scale")},
        {QStringLiteral("windowScopeSignal"), QStringLiteral("production-context-snapshot")},
        {QStringLiteral("accessibilitySignal"), QStringLiteral("production-focused-window-metadata")},
        {QStringLiteral("ocrSignal"), QStringLiteral("unknown-not-configured")},
        {QStringLiteral("roiSignal"), QStringLiteral("unknown-not-configured")},
        {QStringLiteral("burstPolicy"), QStringLiteral("unknown-not-configured")},
        {QStringLiteral("ignoredRegions"), QStringLiteral("unknown-not-configured")},
        {QStringLiteral("driftBehavior"), QStringLiteral("compare-with-stable-canonical")},
        {QStringLiteral("modelMayDeleteFrames"), false},
    };
    JSONValue::Object own = *JSONValue::fromQJson(toJson(*this)).object();
    own.erase(QStringLiteral("identifier"));
    own.erase(QStringLiteral("version"));
    parameters.merge(own);

    return {
        .identifier = identifier,
        .version = version,
        .eventRetention = QStringLiteral("retain-all-semantic-events"),
        .assetReuse = QStringLiteral("canonical-frame-reference"),
        .uncertaintyBehavior = QStringLiteral("keep"),
        .parameters = std::move(parameters),
    };
}

void ScreenCapturePolicy::describe(JsonMembers& json) {
    json.member("identifier", identifier);
    json.member("version", version);
    json.member("sampleIntervalMs", sampleIntervalMs);
    json.member("maximumFramesPerDisplay", maximumFramesPerDisplay);
    json.member("ringDHashDuplicateThreshold", ringDHashDuplicateThreshold);
    json.member("crossTimeCandidateDHashThreshold", crossTimeCandidateDHashThreshold);
    json.member("likelyStaticDHashMinimum", likelyStaticDHashMinimum);
    json.member("likelyStaticDHashMaximum", likelyStaticDHashMaximum);
    json.member("staticStructuralSimilarityThreshold", staticStructuralSimilarityThreshold);
    json.member("likelyStaticStructuralSimilarityThreshold", likelyStaticStructuralSimilarityThreshold);
    json.member("staticChangedPixelRatioThreshold", staticChangedPixelRatioThreshold);
    json.member("likelyStaticChangedPixelRatioThreshold", likelyStaticChangedPixelRatioThreshold);
    json.member("changedPixelLumaThreshold", changedPixelLumaThreshold);
    json.member("comparisonSampleWidth", comparisonSampleWidth);
    json.member("comparisonSampleHeight", comparisonSampleHeight);
    json.member("metadataHeartbeatIntervalMs", metadataHeartbeatIntervalMs);
    json.member("visualHeartbeatIntervalMs", visualHeartbeatIntervalMs);
    json.member("agentVisualEventGridMs", agentVisualEventGridMs);
    json.member("agentVisualWorkingSetTargetBytes", agentVisualWorkingSetTargetBytes);
    json.member("activeWithoutKeyframeIntervalMs", activeWithoutKeyframeIntervalMs);
    json.member("activeChangeSampleCountThreshold", activeChangeSampleCountThreshold);
    json.member("activeChangeMaximumGapMs", activeChangeMaximumGapMs);
    json.member("canonicalReuseAlgorithm", canonicalReuseAlgorithm);
    json.member("retainAllSemanticObservations", retainAllSemanticObservations);
    json.member("forceFinalObservation", forceFinalObservation);
    json.member("nearDuplicateAssetReuseEnabled", nearDuplicateAssetReuseEnabled);
}
