#include "Bundle/VisualEvidence/VisualEvidenceSelection.h"

#include "Bundle/VisualEvidence/CoverageSelection.h"
#include "Core/Saturating.h"

#include <algorithm>
#include <ranges>

using Candidate = VisualEvidenceCandidate;
using Tier = AgentVisualEvidenceTier;
using AliasReason = AgentVisualEvidenceAliasReason;

namespace {

/// Computed so that it cannot overflow.
qint64 share(qint64 bytes, qint64 percent) { return bytes / 100 * percent + bytes % 100 * percent / 100; }

/// The size of the smallest picture of an action that fits into the bytes; 0 when none does.
qint64 smallestActionSize(const std::vector<Candidate>& candidates, qint64 bytes) {
    const auto fits = [&](const Candidate& candidate) {
        return candidate.tier() == Tier::action && candidate.asset.byteSize <= bytes;
    };
    auto sizes = candidates | std::views::filter(fits) |
                 std::views::transform([](const Candidate& candidate) { return candidate.asset.byteSize; });
    return sizes.empty() ? 0 : std::ranges::min(sizes);
}

bool isRequired(const Candidate& candidate) { return candidate.tier() == Tier::required; }

/// Only it tells what was done there.
bool isNeeded(const Candidate& candidate) { return isRequired(candidate) || candidate.isNamed; }

/// The beginning and the end, what the user pointed out, and what holds a risk. All else that is needed comes by the
/// hundred in a long recording.
bool isIndispensable(const Candidate& candidate) {
    using enum AgentVisualEvidenceReason;
    return std::ranges::any_of(std::initializer_list{sessionStart, sessionStop, focus, riskFinding},
                               [&](auto reason) { return candidate.reasons.contains(reason); });
}

auto isOf(Tier tier) {
    return [tier](const Candidate& candidate) { return candidate.tier() == tier; };
}

qint64 neededBytes(const std::vector<Candidate>& candidates) {
    CoverageSelection needed(candidates);
    needed.chooseAll(isNeeded);
    return needed.chosenBytes();
}

/// Nothing when all retained ones show another display.
const Candidate* closestRepresentative(const Candidate& omitted, const std::vector<const Candidate*>& retained) {
    const Candidate* closest = nullptr;
    const auto distance = [&](const Candidate& candidate) {
        return std::pair(candidate.contextRef != omitted.contextRef,
                         saturatingDistance(candidate.offsetMs, omitted.offsetMs));
    };
    for (const Candidate* candidate : retained) {
        const bool showsDisplay = !omitted.asset.displayID || candidate->asset.displayID == omitted.asset.displayID;
        if (showsDisplay && (!closest || distance(*candidate) < distance(*closest))) closest = candidate;
    }
    return closest;
}

}  // namespace

VisualEvidenceSelection::VisualEvidenceSelection(std::vector<Candidate> candidates, qint64 byteBudget,
                                                 const AgentVisualEvidencePlanner::Policy& policy) {
    replaceContained(candidates, isRequired);
    if (neededBytes(candidates) > policy.maximumBytes) replaceContained(candidates, isIndispensable);
    replaceAlike(
        candidates, AliasReason::stableVisualState,
        [](const Candidate& candidate) { return candidate.asset.stableVisualStateID; },
        [](const Candidate& candidate) { return candidate.offsetMs; });
    // Here the latest is the best: it shows what the moment led to. Actions keep each picture of their own.
    replaceAlike(
        candidates, AliasReason::sameEventGrid,
        [&](const Candidate& candidate) -> std::optional<QString> {
            if (candidate.tier() <= Tier::action || candidate.isNamed) return std::nullopt;
            return QString::number(candidate.offsetMs / policy.gridSizeMs);
        },
        [](const Candidate& candidate) { return saturatingSubtract(0, candidate.offsetMs); });
    retain(candidates, byteBudget, policy);
}

std::optional<VisualEvidenceSelection::Representative> VisualEvidenceSelection::representativeOf(
    const QString& assetID) const {
    auto replacement = replacements_.find(assetID);
    if (replacement == replacements_.end()) return std::nullopt;
    Representative representative = replacement->second;
    // The weakest link of the chain is the reason that counts.
    while ((replacement = replacements_.find(representative.assetID)) != replacements_.end()) {
        representative = {replacement->second.assetID, std::max(representative.reason, replacement->second.reason)};
    }
    return isRetained(representative.assetID) ? std::optional(representative) : std::nullopt;
}

void VisualEvidenceSelection::replaceContained(std::vector<Candidate>& candidates,
                                               bool (*isKept)(const Candidate& candidate)) {
    for (const Candidate& candidate : candidates) {
        if (candidate.containedIn.isEmpty() || isKept(candidate)) continue;
        QString laterID = candidate.containedIn;
        for (auto next = replacements_.find(laterID); next != replacements_.end(); next = replacements_.find(laterID)) {
            laterID = next->second.assetID;
        }
        const auto isLater = [&](const Candidate& other) { return other.asset.id == laterID; };
        std::ranges::find_if(candidates, isLater)->replace(candidate);
        replacements_.emplace(candidate.asset.id, Representative{laterID, AliasReason::stableVisualState});
    }
    std::erase_if(candidates, [&](const Candidate& candidate) { return replacements_.contains(candidate.asset.id); });
}

template <typename Likeness, typename TimeRank>
void VisualEvidenceSelection::replaceAlike(std::vector<Candidate>& candidates, AliasReason reason, Likeness likeness,
                                           TimeRank timeRank) {
    std::map<std::tuple<std::optional<QString>, std::optional<quint32>, QString>, std::vector<Candidate*>> groups;
    for (Candidate& candidate : candidates) {
        const std::optional<QString> shared = likeness(candidate);
        if (shared) groups[{candidate.contextRef, candidate.asset.displayID, *shared}].push_back(&candidate);
    }
    for (const auto& [key, group] : groups) {
        Candidate* best = std::ranges::min(group, {}, [&](const Candidate* candidate) {
            return std::tuple(candidate->tier(), -std::ssize(candidate->reasons), timeRank(*candidate));
        });
        for (const Candidate* other : group) {
            if (other == best) continue;
            best->replace(*other);
            replacements_.emplace(other->asset.id, Representative{best->asset.id, reason});
        }
    }
    std::erase_if(candidates, [&](const Candidate& candidate) { return replacements_.contains(candidate.asset.id); });
}

void VisualEvidenceSelection::retain(const std::vector<Candidate>& candidates, qint64 byteBudget,
                                     const AgentVisualEvidencePlanner::Policy& policy) {
    byteBudget = std::min(byteBudget, policy.maximumBytes);
    CoverageSelection selection(candidates);
    selection.chooseAll(isNeeded);
    if (selection.chosenBytes() > policy.maximumBytes) {
        selection = CoverageSelection(candidates);
        selection.chooseAll(isIndispensable);
        // The last looks at what was typed tell most.
        selection.fill(policy.maximumBytes, [](const Candidate& one) { return isRequired(one) && one.isNamed; });
        selection.fill(policy.maximumBytes, [](const Candidate& one) { return one.isNamed; });
        selection.fill(policy.maximumBytes, isRequired);
    }
    if (selection.chosenBytes() <= byteBudget) {
        const qint64 bytesLeft = byteBudget - selection.chosenBytes();
        // One picture of an action is kept whenever there is room for it, even if it takes more than the share.
        const qint64 actionLimit = selection.chosenBytes() + std::max(share(bytesLeft, policy.actionBudgetPercent),
                                                                      smallestActionSize(candidates, bytesLeft));
        const qint64 transcriptLimit =
            std::min(byteBudget, actionLimit + share(bytesLeft, policy.transcriptBudgetPercent));
        selection.fill(actionLimit, isOf(Tier::action));
        selection.fill(transcriptLimit, isOf(Tier::transcript));
        selection.fill(byteBudget, isOf(Tier::continuity));
        selection.fill(byteBudget);
    }
    const std::vector<const Candidate*> chosen = selection.chosen();
    for (const Candidate* candidate : chosen) retained_.insert(candidate->asset.id);
    for (const Candidate& candidate : candidates) {
        const Candidate* representative =
            isRetained(candidate.asset.id) ? nullptr : closestRepresentative(candidate, chosen);
        if (representative) {
            replacements_.emplace(candidate.asset.id,
                                  Representative{representative->asset.id, AliasReason::budgetRepresentative});
        }
    }
}
