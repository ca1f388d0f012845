#include "Capture/Sentinel/CaptureDirective.h"
#include "Support/Printing.h"
#include "Support/StoredForm.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

using Event = SentinelEventClass;
using Profile = SentinelCaptureProfile;
using Window = SentinelExtendWindow;
using Gap = SentinelSuspectedGap;
using Confidence = SentinelConfidence;

CaptureDirective directive(Event event, Profile profile, Window window, Gap gap, Confidence confidence) {
    return {.schemaVersion = u"old"_s,
            .eventClass = event,
            .captureProfile = profile,
            .extendWindow = window,
            .suspectedGap = gap,
            .confidence = confidence,
            .decisionSource = u"rules"_s};
}

}  // namespace

TEST(CaptureDirective, KeepsWhatWasWorthCapturing) {
    CaptureDirective earlier = directive(Event::errorOrBlocker, Profile::textRich, Window::milliseconds5000,
                                         Gap::missingText, Confidence::high);
    earlier.referentId = u"button"_s;
    earlier.latencyMs = 7;
    CaptureDirective newer =
        directive(Event::background, Profile::keepMinimal, Window::none, Gap::none, Confidence::low);

    CaptureDirective expected = earlier;
    expected.schemaVersion = u"recorder-signal.v1"_s;
    expected.confidence = Confidence::low;
    expected.decisionSource = u"rules+rules"_s;
    EXPECT_EQ(earlier.conservativelyMerged(newer), expected);

    newer = directive(Event::navigation, Profile::resultRich, Window::milliseconds1000, Gap::missingVisual,
                      Confidence::medium);
    newer.referentId = u"window"_s;
    newer.modelID = u"model"_s;
    expected = newer;
    expected.schemaVersion = u"recorder-signal.v1"_s;
    expected.extendWindow = Window::milliseconds5000;
    expected.decisionSource = u"rules+rules"_s;
    expected.latencyMs = 7;
    EXPECT_EQ(earlier.conservativelyMerged(newer), expected);
}

TEST(CaptureDirective, LooksCloserWhenNobodyCouldDecide) {
    const std::pair<CaptureDirective, CaptureDirective> cases[] = {
        {directive(Event::background, Profile::keepMinimal, Window::none, Gap::none, Confidence::high),
         directive(Event::background, Profile::visualBurst, Window::milliseconds3000, Gap::missingVisual,
                   Confidence::low)},
        {directive(Event::copySource, Profile::textRich, Window::milliseconds5000, Gap::missingSource,
                   Confidence::medium),
         directive(Event::copySource, Profile::textRich, Window::milliseconds5000, Gap::missingSource,
                   Confidence::low)},
    };
    for (auto [before, after] : cases) {
        after.schemaVersion = u"recorder-signal.v1"_s;
        after.decisionSource = u"rules+fail-open:model-error"_s;
        EXPECT_EQ(before.failOpen(u"model-error"_s), after);
    }
}

TEST(CaptureDirective, HasItsStoredForm) {
    expectStoredForm<CaptureDirective>(R"({
        "schemaVersion": "recorder-signal.v1",
        "eventClass": "RESULT_APPEARED",
        "captureProfile": "INTERACTION_RICH",
        "extendWindow": "MS_3000",
        "referentId?": "button",
        "suspectedGap": "MISSING_DESTINATION",
        "confidence": "MEDIUM",
        "decisionSource": "rules-v1+local-model",
        "modelID?": "model",
        "modelVersion?": "1",
        "latencyMs?": 12
    })");
}
