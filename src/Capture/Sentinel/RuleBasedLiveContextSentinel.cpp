#include "Capture/Sentinel/RuleBasedLiveContextSentinel.h"

#include <algorithm>

namespace {

using Event = SentinelEventClass;
using Profile = SentinelCaptureProfile;
using Window = SentinelExtendWindow;
using Gap = SentinelSuspectedGap;
using Confidence = SentinelConfidence;

bool containsAny(const std::optional<QString>& text, std::initializer_list<QStringView> words) {
    if (!text) return false;
    return std::ranges::any_of(words, [lower = text->toLower()](QStringView word) { return lower.contains(word); });
}

bool tellsOfFailure(const std::optional<QString>& text) {
    return containsAny(text, {u"error", u"failed", u"失败", u"错误", u"被拒绝", u"无法", u"blocked"});
}

CaptureDirective directive(Event event, Profile profile, Window window, Gap gap, Confidence confidence) {
    return {.eventClass = event,
            .captureProfile = profile,
            .extendWindow = window,
            .suspectedGap = gap,
            .confidence = confidence,
            .decisionSource = QStringLiteral("rules-v1")};
}

/// The user speaks of something that is to be seen.
CaptureDirective aboutReferent(const std::vector<QString>& candidates) {
    CaptureDirective answer =
        directive(Event::targetFocus, Profile::visualBurst, Window::milliseconds3000, Gap::none, Confidence::low);
    if (candidates.empty()) answer.suspectedGap = Gap::missingVisual;
    if (candidates.size() == 1) {
        answer.referentId = candidates.front();
        answer.confidence = Confidence::high;
    }
    return answer;
}

}  // namespace

bool RuleBasedLiveContextSentinel::pointsAtSomething(const std::optional<QString>& text) {
    return containsAny(text, {u"这个", u"这里", u"那个", u"this", u"here", u"that"});
}

CaptureDirective RuleBasedLiveContextSentinel::decide(const SentinelObservation& observation) {
    const QString& trigger = observation.trigger;
    const std::optional<QString>& narration = observation.recentTranscript;
    const std::optional<QString>& text = observation.observedText;
    const Gap finalState = observation.finalStatePresent ? Gap::none : Gap::missingFinalState;
    const bool hasTarget = !observation.targetLocatorRefs.empty();

    if (tellsOfFailure(narration) || tellsOfFailure(text)) {
        return directive(Event::errorOrBlocker, Profile::resultRich, Window::milliseconds5000, finalState,
                         Confidence::high);
    }
    if (containsAny(trigger, {u"copy", u"cut", u"clipboard"})) {
        return directive(Event::copySource, Profile::textRich, Window::milliseconds1000,
                         text ? Gap::none : Gap::missingSource, Confidence::high);
    }
    if (containsAny(trigger, {u"paste"})) {
        return directive(Event::pasteDestination, Profile::resultRich, Window::milliseconds3000,
                         hasTarget ? Gap::missingFinalState : Gap::missingDestination, Confidence::high);
    }
    if (containsAny(trigger, {u"submit", u"send", u"save"})) {
        return directive(Event::resultAppeared, Profile::resultRich, Window::milliseconds3000, finalState,
                         Confidence::high);
    }
    if (containsAny(trigger, {u"search", u"location"})) {
        return directive(Event::navigation, Profile::textRich, Window::milliseconds3000,
                         text ? Gap::none : Gap::missingText, Confidence::high);
    }
    if (containsAny(trigger, {u"focus", u"click"})) {
        return directive(Event::targetFocus, Profile::interactionRich, Window::milliseconds1000,
                         hasTarget ? Gap::none : Gap::missingDestination, Confidence::medium);
    }
    if (observation.isWindowUnreadable()) {
        return directive(Event::contentReveal, Profile::textRich, Window::milliseconds3000, Gap::missingText,
                         Confidence::high);
    }
    if (observation.textGrowthCharacters > 0) {
        return directive(Event::contentReveal, Profile::textRich, Window::milliseconds5000, Gap::missingFinalState,
                         Confidence::medium);
    }
    if (pointsAtSomething(narration) || pointsAtSomething(text)) {
        return aboutReferent(observation.candidateReferentIDs);
    }
    if (containsAny(trigger, {u"text", u"speech"})) {
        return directive(Event::textInput, Profile::interactionRich, Window::milliseconds1000, Gap::none,
                         Confidence::medium);
    }
    return directive(Event::background, Profile::keepMinimal, Window::none, Gap::none, Confidence::high);
}
