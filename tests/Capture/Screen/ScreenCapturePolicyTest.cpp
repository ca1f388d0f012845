#include "Capture/Screen/ScreenCapturePolicy.h"
#include "Core/Json/JsonRecord.h"

#include <gmock/gmock.h>

TEST(ScreenCapturePolicyTest, TravelsWithTheRecording) {
    const BundleCapturePolicy policy = ScreenCapturePolicy().bundlePolicy();
    EXPECT_EQ(policy.identifier, u"brivanta-screen-capture");
    EXPECT_EQ(policy.version, 4);
    EXPECT_EQ(policy.parameters.size(), 41);
    const std::map<const char*, JSONValue> samples{
        {"sampleIntervalMs", 1000},
        {"staticStructuralSimilarityThreshold", 0.995},
        {"agentVisualWorkingSetTargetMiB", 16},
        {"forceFinalObservation", true},
        {"modelMayDeleteFrames", false},
        {"canonicalReuseAlgorithm", QStringLiteral("display-size-rgba8-sha256-or-deterministic-perceptual-v2")},
    };
    for (const auto& [key, value] : samples) EXPECT_EQ(policy.parameters.at(QString::fromUtf8(key)), value) << key;
}
