#include "Capture/Transcription/AppleTranscriptionQualityPolicy.h"

#include <gtest/gtest.h>

TEST(AppleTranscriptionQualityPolicy, AsksForABetterEngineWhenTooMuchIsUncertain) {
    const auto segment = [](qsizetype length, std::optional<double> confidence) {
        return TranscriptSegment{.text = QString(length, u'字') + QStringLiteral("，！ "), .confidence = confidence};
    };
    struct Case {
        std::vector<TranscriptSegment> segments;
        bool needsFallback;
    };
    const std::vector<Case> cases{
        {{}, false},
        {{segment(0, 0.1)}, false},
        {{segment(20, 0.5)}, true},
        {{segment(14, {})}, false},
        {{segment(15, {})}, true},
        {{segment(100, 0.9), segment(15, {})}, false},
        {{segment(100, 0.9), segment(18, {})}, true},
        {{segment(20, 0.75), segment(20, 1.0)}, false},
        {{segment(20, 1.01)}, true},
        {{segment(20, std::numeric_limits<double>::quiet_NaN())}, true},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(AppleTranscriptionQualityPolicy::needsFallback(test.segments), test.needsFallback)
            << "case " << &test - cases.data();
    }
}
