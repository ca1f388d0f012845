#include "Capture/Sentinel/RuleBasedLiveContextSentinel.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// The decision in the words of the stored form.
QString wordsOf(const CaptureDirective& directive) {
    QStringList words{rawValue(directive.eventClass), rawValue(directive.captureProfile),
                      rawValue(directive.extendWindow), rawValue(directive.suspectedGap),
                      rawValue(directive.confidence)};
    if (directive.referentId) words << *directive.referentId;
    return words.join(u' ');
}

}  // namespace

TEST(RuleBasedLiveContextSentinel, DecidesByTheFirstRuleThatApplies) {
    using Observation = SentinelObservation;
    const std::pair<Observation, QString> cases[] = {
        {{.trigger = u"Copy"_s, .observedText = u"Fatal ERROR 7"_s},
         u"ERROR_OR_BLOCKER RESULT_RICH MS_5000 MISSING_FINAL_STATE HIGH"_s},
        {{.recentTranscript = u"现在无法保存"_s, .finalStatePresent = true},
         u"ERROR_OR_BLOCKER RESULT_RICH MS_5000 NONE HIGH"_s},
        {{.trigger = u"Copy"_s}, u"COPY_SOURCE TEXT_RICH MS_1000 MISSING_SOURCE HIGH"_s},
        {{.trigger = u"clipboard.changed"_s, .observedText = u"17"_s}, u"COPY_SOURCE TEXT_RICH MS_1000 NONE HIGH"_s},
        {{.trigger = u"keyboard-shortcut"_s}, u"COPY_SOURCE TEXT_RICH MS_1000 MISSING_SOURCE HIGH"_s},
        {{.trigger = u"pasteboard"_s}, u"PASTE_DESTINATION RESULT_RICH MS_3000 MISSING_DESTINATION HIGH"_s},
        {{.trigger = u"semantic.paste"_s, .targetLocatorRefs = {u"cell"_s}},
         u"PASTE_DESTINATION RESULT_RICH MS_3000 MISSING_FINAL_STATE HIGH"_s},
        {{.trigger = u"semantic.save"_s}, u"RESULT_APPEARED RESULT_RICH MS_3000 MISSING_FINAL_STATE HIGH"_s},
        {{.trigger = u"semantic.search"_s}, u"NAVIGATION TEXT_RICH MS_3000 MISSING_TEXT HIGH"_s},
        {{.trigger = u"weak.pointer-click"_s, .accessibilityStatus = u"timeout"_s},
         u"TARGET_FOCUS INTERACTION_RICH MS_1000 MISSING_DESTINATION MEDIUM"_s},
        {{.trigger = u"weak.accessibility-gap"_s, .accessibilityStatus = u"OK"_s},
         u"CONTENT_REVEAL TEXT_RICH MS_3000 MISSING_TEXT HIGH"_s},
        {{.accessibilityStatus = u"ok"_s, .textGrowthCharacters = 1},
         u"CONTENT_REVEAL TEXT_RICH MS_5000 MISSING_FINAL_STATE MEDIUM"_s},
        {{.recentTranscript = u"Put THIS there"_s, .candidateReferentIDs = {u"cell"_s}},
         u"TARGET_FOCUS VISUAL_BURST MS_3000 NONE HIGH cell"_s},
        {{.recentTranscript = u"点这里"_s}, u"TARGET_FOCUS VISUAL_BURST MS_3000 MISSING_VISUAL LOW"_s},
        {{.observedText = u"here"_s, .candidateReferentIDs = {u"a"_s, u"b"_s}},
         u"TARGET_FOCUS VISUAL_BURST MS_3000 NONE LOW"_s},
        {{.trigger = u"context"_s}, u"TEXT_INPUT INTERACTION_RICH MS_1000 NONE MEDIUM"_s},
        {{.trigger = u"scroll"_s, .textGrowthCharacters = 0}, u"BACKGROUND KEEP_MINIMAL NONE NONE HIGH"_s},
    };
    for (const auto& [observation, expected] : cases) {
        const CaptureDirective directive = RuleBasedLiveContextSentinel::decide(observation);
        EXPECT_EQ(wordsOf(directive).toStdString(), expected.toStdString()) << observation.trigger.toStdString();
        EXPECT_EQ(directive.decisionSource, u"rules-v1"_s);
    }
}
