#include "Capture/Screen/ScreenSimilarityClassifier.h"
#include "Support/Printing.h"

#include <functional>
#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using enum ScreenSimilarityClassification;

namespace {

const ScreenCapturePolicy policy;

/// A picture with some structure of which all is known.
ScreenPerceptualSignature picture() {
    ScreenPerceptualSignature signature{.displayID = 1, .pixelSize = {1280, 720}};
    for (int i = 0; i < 96 * 54; ++i) signature.lumaSamples.push_back(i % 7 < 3 ? 40 : 210);
    signature.semanticSignals = {u"editor"_s, u"text"_s, u"editor"_s, u"line"_s};
    return signature;
}

/// Makes this many samples lighter, and lets as many bits of the hash differ.
std::function<void(ScreenPerceptualSignature&)> differing(int bits, std::size_t samples, int luma = 12) {
    return [=](ScreenPerceptualSignature& signature) {
        signature.differenceHash = (quint64(1) << bits) - 1;
        for (std::size_t i = 0; i < samples; ++i) {
            signature.lumaSamples[i * 20] = static_cast<quint8>(signature.lumaSamples[i * 20] + luma);
        }
    };
}

struct Case {
    const char* name;
    std::function<void(ScreenPerceptualSignature&)> change;
    ScreenSimilarityClassification expected;
    bool semanticConflict = false;
};

void expectEach(const std::vector<Case>& cases, const ScreenPerceptualSignature& first) {
    for (const auto& [name, change, expected, semanticConflict] : cases) {
        SCOPED_TRACE(name);
        ScreenPerceptualSignature second = first;
        change(second);
        const auto decision = ScreenSimilarityClassifier::compare(first, second, policy);
        EXPECT_EQ(decision.classification, expected);
        EXPECT_EQ(decision.semanticConflict, semanticConflict);
        EXPECT_EQ(decision.metrics.has_value(), expected != incomparable);
        EXPECT_EQ(decision, ScreenSimilarityClassifier::compare(second, first, policy));
    }
}

TEST(ScreenSimilarityClassifier, TakesPicturesThatLookAlikeForTheSameWhenAllElseIsKnownAndEqual) {
    expectEach(
        {
            {"the same", [](auto&) {}, staticFrame},
            {"the greatest static difference", differing(3, 25), staticFrame},
            {"faint everywhere", differing(0, 250, 11), staticFrame},
            {"too many samples", differing(3, 26), changed},
            {"likely static", differing(4, 25), likelyStatic},
            {"likely static still", differing(6, 25), likelyStatic},
            {"too many bits", differing(7, 0), changed},
            {"another window", [](auto& s) { s.semanticSignals.scopeFingerprint = u"mail"_s; }, changed, true},
            {"other text", [](auto& s) { s.semanticSignals.ocrFingerprint = u"more text"_s; }, changed, true},
            {"unread text", [](auto& s) { s.semanticSignals.ocrFingerprint.reset(); }, changed, true},
            {"another display", [](auto& s) { s.displayID = 2; }, incomparable},
            {"another size", [](auto& s) { s.pixelSize = {1280, 800}; }, incomparable},
            {"no samples", [](auto& s) { s.lumaSamples.clear(); }, incomparable},
        },
        picture());

    ScreenPerceptualSignature unread = picture();
    unread.semanticSignals.ocrFingerprint.reset();
    expectEach({{"two with unread text", [](auto&) {}, changed}}, unread);
}

TEST(ScreenSimilarityClassifier, MeasuresStructure) {
    const std::vector<quint8> black(100, 0), white(100, 255);
    EXPECT_EQ(ScreenSimilarityClassifier::structuralSimilarity(white, white), 1);
    EXPECT_NEAR(ScreenSimilarityClassifier::structuralSimilarity(black, white), 0.0001, 0.00001);
}

}  // namespace
