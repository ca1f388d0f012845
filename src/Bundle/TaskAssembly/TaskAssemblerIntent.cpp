#include "Bundle/FinalNarration.h"
#include "Bundle/TaskAssembly/TaskAssembler.h"
#include "Bundle/TaskAssembly/TranscriptIntentClassifier.h"
#include "Core/Models/Capture/LongestRecording.h"
#include "Core/Saturating.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <chrono>
#include <functional>
#include <numeric>
#include <span>

using namespace Qt::StringLiterals;

namespace {

using Reasons = std::set<TranscriptIntentReason>;

int weight(TranscriptIntentReason reason) {
    switch (reason) {
        case TranscriptIntentReason::goal:
        case TranscriptIntentReason::request:
            return 5;
        case TranscriptIntentReason::futureDelegation:
        case TranscriptIntentReason::constraint:
            return 4;
        case TranscriptIntentReason::completion:
        case TranscriptIntentReason::delegatedAction:
            return 3;
        case TranscriptIntentReason::procedure:
            return 1;
    }
}

int score(const Reasons& reasons) {
    return std::accumulate(reasons.begin(), reasons.end(), 0,
                           [](int sum, TranscriptIntentReason reason) { return sum + weight(reason); });
}

/// The places of the strongest segments, strongest first, and of the latest ones. Weak ones count only where there is
/// nothing better.
std::vector<std::size_t> selectedPlaces(const std::vector<int>& scores) {
    constexpr std::size_t strongest = 10, latest = 2, most = 12;
    const auto placesFrom = [&](int least) {
        std::vector<std::size_t> places;
        for (std::size_t place = 0; place < scores.size(); ++place) {
            if (scores[place] >= least) places.push_back(place);
        }
        return places;
    };
    std::vector<std::size_t> pool = placesFrom(3);
    if (pool.empty()) pool = placesFrom(1);
    std::vector<std::size_t> ranked = pool;
    std::ranges::stable_sort(ranked, std::greater(), [&](std::size_t place) { return scores[place]; });

    const auto best = std::span(ranked).first(std::min(strongest, ranked.size()));
    std::vector<std::size_t> selected(best.begin(), best.end());
    const auto select = [&](std::size_t place) {
        if (std::ranges::find(selected, place) == selected.end()) selected.push_back(place);
    };
    std::ranges::for_each(std::span(pool).last(std::min(latest, pool.size())), select);
    for (const std::size_t place : ranked) {
        if (selected.size() < most) select(place);
    }
    return selected;
}

/// Adds the segments right after and right before the selected ones, which often complete a sentence.
std::set<std::size_t> withNeighbours(const std::vector<std::size_t>& selected,
                                     const std::vector<TranscriptSegment>& narration) {
    constexpr std::size_t most = 20;
    constexpr qint64 longestPauseMs = 2000;
    const auto areClose = [&](std::size_t earlier) {
        return saturatingSubtract(narration[earlier + 1].startMs, narration[earlier].endMs) <= longestPauseMs;
    };
    std::set<std::size_t> places(selected.begin(), selected.end());
    for (const std::size_t place : selected) {
        if (places.size() < most && place + 1 < narration.size() && areClose(place)) places.insert(place + 1);
    }
    for (const std::size_t place : selected) {
        if (places.size() < most && place > 0 && areClose(place - 1)) places.insert(place - 1);
    }
    return places;
}

/// What the words say about the task; nothing when they may not be the user's.
Reasons reasonsIn(const TranscriptSegment& segment) {
    return isUsers(segment) ? TranscriptIntentClassifier::reasons(segment.text) : Reasons();
}

BundleTaskDocument::IntentEvidence quote(const TranscriptSegment& segment) {
    std::vector<QString> reasons;
    if (!segment.mayBeMisheard()) {
        std::ranges::transform(reasonsIn(segment), std::back_inserter(reasons), rawValue<TranscriptIntentReason>);
    }
    return {.segmentID = segment.id,
            .startMs = segment.startMs,
            .endMs = segment.endMs,
            .text = segment.text,
            .localeIdentifier = segment.localeIdentifier,
            .provenance = u"transcript.jsonl#segment:"_s + uuidText(segment.id),
            .selectionReasons = reasons,
            .mayBeFromLoudspeakers = segment.mayBeFromLoudspeakers,
            .mayBeMisheard = segment.mayBeMisheard() ? std::optional(true) : std::nullopt};
}

/// One excerpt among others tells why it was chosen, and what came before it.
BundleTaskDocument::IntentEvidence excerpt(const std::vector<TranscriptSegment>& narration, std::size_t place) {
    BundleTaskDocument::IntentEvidence evidence = quote(narration[place]);
    std::vector<QString>& reasons = evidence.selectionReasons;
    if (reasons.empty()) reasons.push_back(u"adjacent-to-intent"_s);
    if (place > 0) reasons.push_back(u"previous-final-segment:"_s + uuidText(narration[place - 1].id));
    return evidence;
}

}  // namespace

std::vector<BundleTaskDocument::IntentEvidence> TaskAssembler::selectIntentEvidence(
    const std::vector<TranscriptSegment>& transcript) {
    const std::vector<TranscriptSegment> narration = finalNarration(transcript);
    std::vector<int> scores;
    std::ranges::transform(narration, std::back_inserter(scores),
                           [](const TranscriptSegment& segment) { return score(reasonsIn(segment)); });
    std::vector<BundleTaskDocument::IntentEvidence> evidence;
    for (const std::size_t place : withNeighbours(selectedPlaces(scores), narration)) {
        if (isUsers(narration[place])) evidence.push_back(excerpt(narration, place));
    }
    return evidence;
}

std::vector<BundleTaskDocument::IntentEvidence> TaskAssembler::quoteNarration(
    const std::vector<TranscriptSegment>& transcript) {
    constexpr std::chrono::milliseconds longest = longestRecording;
    std::vector<BundleTaskDocument::IntentEvidence> evidence;
    for (const TranscriptSegment& segment : finalNarration(transcript)) {
        if (segment.startMs <= longest.count()) evidence.push_back(quote(segment));
    }
    return evidence;
}
