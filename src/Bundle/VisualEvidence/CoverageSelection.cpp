#include "Bundle/VisualEvidence/CoverageSelection.h"

#include "Core/Saturating.h"

CoverageSelection::CoverageSelection(const std::vector<VisualEvidenceCandidate>& candidates) {
    for (const VisualEvidenceCandidate& candidate : candidates) choices_.push_back({.candidate = &candidate});
}

void CoverageSelection::chooseAll(const std::function<bool(const VisualEvidenceCandidate&)>& isWanted) {
    for (Choice& choice : choices_) {
        if (isWanted(*choice.candidate)) choose(choice);
    }
}

void CoverageSelection::fill(qint64 byteLimit, const std::function<bool(const VisualEvidenceCandidate&)>& isWanted) {
    while (Choice* choice = best(byteLimit - chosenBytes_, isWanted)) choose(*choice);
}

std::vector<const VisualEvidenceCandidate*> CoverageSelection::chosen() const {
    std::vector<const VisualEvidenceCandidate*> chosen;
    for (const Choice& choice : choices_) {
        if (choice.isChosen) chosen.push_back(choice.candidate);
    }
    return chosen;
}

CoverageSelection::Choice* CoverageSelection::best(
    qint64 bytesLeft, const std::function<bool(const VisualEvidenceCandidate&)>& isWanted) {
    const auto rank = [](const Choice& choice) {
        return std::pair(choice.distanceInContextMs.value_or(choice.distanceMs), choice.candidate->reasons.size());
    };
    Choice* best = nullptr;
    for (Choice& choice : choices_) {
        const bool isEligible = !choice.isChosen && choice.candidate->asset.byteSize <= bytesLeft &&
                                (!isWanted || isWanted(*choice.candidate));
        if (isEligible && (!best || rank(choice) > rank(*best))) best = &choice;
    }
    return best;
}

void CoverageSelection::choose(Choice& choice) {
    const VisualEvidenceCandidate& candidate = *choice.candidate;
    choice.isChosen = true;
    chosenBytes_ = saturatingAdd(chosenBytes_, candidate.asset.byteSize);
    for (Choice& other : choices_) {
        const qint64 distanceMs = saturatingDistance(other.candidate->offsetMs, candidate.offsetMs);
        other.distanceMs = std::min(other.distanceMs, distanceMs);
        if (other.candidate->contextRef == candidate.contextRef) {
            other.distanceInContextMs = std::min(other.distanceInContextMs.value_or(distanceMs), distanceMs);
        }
    }
}
