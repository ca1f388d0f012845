#include "Bundle/VisualEvidence/AgentVisualEvidencePlanner.h"

#include "Bundle/Build/ContextContract/EvidenceReferences.h"
#include "Bundle/Build/ContextContract/Payload.h"
#include "Bundle/ByTime.h"
#include "Bundle/FinalNarration.h"
#include "Bundle/VisualEvidence/VisualEvidenceSelection.h"
#include "Core/Saturating.h"

#include <algorithm>

using AliasReason = AgentVisualEvidenceAliasReason;
using Disposition = AgentVisualEvidenceDisposition;
using FrameEntry = AgentVisualFrameManifestEntry;
using Reason = AgentVisualEvidenceReason;
using Status = AgentVisualEvidencePlanStatus;
using Tier = AgentVisualEvidenceTier;

namespace {

std::vector<Reason> inOrder(const std::set<Reason>& reasons) {
    std::vector<Reason> ordered(reasons.begin(), reasons.end());
    std::ranges::sort(ordered, {}, [](Reason reason) { return std::pair(tierOf(reason), rawValue(reason)); });
    return ordered;
}

std::vector<QUuid> inOrder(const std::set<QUuid>& ids) {
    std::vector<QUuid> ordered(ids.begin(), ids.end());
    std::ranges::sort(ordered, {}, &QUuid::toRfc4122);
    return ordered;
}

FrameEntry frameEntry(const VisualEvidenceCandidate& candidate, const VisualEvidenceSelection& selection) {
    FrameEntry entry{.assetID = candidate.asset.id,
                     .offsetMs = candidate.offsetMs,
                     .contextRef = candidate.contextRef,
                     .displayID = candidate.asset.displayID,
                     .byteSize = candidate.asset.byteSize,
                     .tier = candidate.tier(),
                     .reasons = inOrder(candidate.reasons),
                     .disposition = Disposition::unrepresented,
                     .sourceEventIDs = inOrder(candidate.sourceEventIDs),
                     .transcriptSegmentIDs = inOrder(candidate.transcriptSegmentIDs)};
    if (selection.isRetained(entry.assetID)) {
        entry.disposition = Disposition::retained;
    } else if (const auto representative = selection.representativeOf(entry.assetID)) {
        entry.disposition = Disposition::representedByAlias;
        entry.representativeAssetID = representative->assetID;
        entry.aliasReason = representative->reason;
        entry.aliasPreservesVisualState = representative->preservesVisualState();
    }
    return entry;
}

void count(const FrameEntry& entry, AgentVisualEvidenceSelectionStats& stats) {
    const auto add = [&](qint64& assets, qint64& bytes) {
        ++assets;
        bytes = saturatingAdd(bytes, entry.byteSize);
    };
    add(stats.inputVisualAssetCount, stats.inputVisualBytes);
    switch (entry.disposition) {
        case Disposition::retained:
            add(stats.retainedAssetCount, stats.retainedBytes);
            if (entry.tier == Tier::required) add(stats.requiredRepresentativeCount, stats.requiredRepresentativeBytes);
            break;
        case Disposition::representedByAlias:
            add(stats.aliasedAssetCount, stats.aliasedBytes);
            stats.stableStateAliasCount += entry.aliasReason == AliasReason::stableVisualState;
            stats.budgetRepresentativeCount += entry.aliasReason == AliasReason::budgetRepresentative;
            break;
        case Disposition::unrepresented:
            add(stats.unrepresentedAssetCount, stats.unrepresentedBytes);
            return;
    }
    // Each piece of narration belongs to one screenshot.
    stats.representedFinalTranscriptSegmentCount += std::ssize(entry.transcriptSegmentIDs);
}

/// When there were pictures that the user has taken out of an earlier version.
std::vector<qint64> removedPictureTimes(const std::vector<SessionEvent>& events) {
    std::set<QUuid> affected;
    for (const SessionEvent& event : events) {
        if (valueIn(event.payload, QStringLiteral("reason")) != JSONValue(EvidenceReferences::removedByUser)) continue;
        affected.insert(event.id);
        for (const QUuid& id : Payload::affectedEvents(event)) affected.insert(id);
    }
    std::vector<qint64> times;
    for (const SessionEvent& event : events) {
        if (affected.contains(event.id)) times.push_back(event.offsetMs);
    }
    return times;
}

/// Whether something important was left out that no other picture shows.
bool lacksRequired(const std::vector<FrameEntry>& entries) {
    return std::ranges::any_of(entries, [](const FrameEntry& entry) {
        return entry.tier == Tier::required && entry.disposition != Disposition::retained &&
               entry.aliasPreservesVisualState != true;
    });
}

Status status(const AgentVisualEvidencePlan& plan) {
    const AgentVisualEvidenceSelectionStats& stats = plan.selectionStats;
    const bool exceedsBudget = stats.retainedBytes > stats.targetByteBudget || lacksRequired(plan.frameManifestEntries);
    if (stats.missingRequiredEvidenceAnchors.empty()) {
        return exceedsBudget ? Status::requiredEvidenceExceedsBudget : Status::withinBudget;
    }
    return exceedsBudget ? Status::missingRequiredEvidenceAndExceedsBudget : Status::missingRequiredEvidence;
}

}  // namespace

AgentVisualEvidencePlan AgentVisualEvidencePlanner::plan(const BundledRecording& recording,
                                                         const std::vector<AgentVisualEvidenceAsset>& assets,
                                                         const std::set<QString, Text::Less>& requiredAssetIDs,
                                                         qint64 targetByteBudget, Policy policy,
                                                         const std::set<QString, Text::Less>& namedAssetIDs) {
    policy.gridSizeMs = std::max<qint64>(1, policy.gridSizeMs);
    std::vector<SessionEvent> events = recording->events;
    std::ranges::sort(events, ByTime());
    const std::vector<ContextSnapshot>& contexts = recording->contexts;
    const std::vector<TranscriptSegment> narration = finalNarration(recording->transcript);

    AgentVisualEvidencePlan plan;
    AgentVisualEvidenceSelectionStats& stats = plan.selectionStats;
    stats.gridSizeMs = policy.gridSizeMs;
    stats.targetByteBudget = std::max<qint64>(0, targetByteBudget);
    stats.finalTranscriptSegmentCount = std::ssize(narration);

    VisualEvidenceCandidates candidates(assets, events, contexts);
    for (const QString& assetID : requiredAssetIDs) candidates.addReason(assetID, Reason::riskFinding);
    for (const QString& assetID : namedAssetIDs) candidates.setNamed(assetID);
    const std::vector<qint64> removedAtMs = removedPictureTimes(events);
    for (const auto& anchor : visualEvidenceAnchors(events, contexts, narration, policy.settleDelayMs)) {
        const bool isShown = candidates.attach(anchor, policy.maximumDistanceMs);
        // What only a removed picture showed is left out on purpose, which the removal itself tells.
        const bool isLeftOut = std::ranges::any_of(removedAtMs, [&](qint64 timeMs) {
            return saturatingDistance(timeMs, anchor.offsetMs) <= policy.maximumDistanceMs;
        });
        if (!isShown && !isLeftOut && tierOf(anchor.reason) == Tier::required) {
            stats.missingRequiredEvidenceAnchors.push_back(anchor.identifier);
        }
    }
    std::ranges::sort(stats.missingRequiredEvidenceAnchors, Text::Less());

    const VisualEvidenceSelection selection(candidates.all(), stats.targetByteBudget, policy);
    for (const VisualEvidenceCandidate& candidate : candidates.all()) {
        const FrameEntry& entry = plan.frameManifestEntries.emplace_back(frameEntry(candidate, selection));
        count(entry, stats);
        if (entry.disposition == Disposition::retained) plan.retainedAssetIDs.push_back(entry.assetID);
        if (const auto representative = selection.representativeOf(entry.assetID)) {
            const qint64 representativeOffsetMs = candidates.find(representative->assetID)->offsetMs;
            plan.omittedToRepresentativeAssetID.emplace(entry.assetID, representative->assetID);
            plan.aliases.push_back({entry.assetID, representative->assetID, representative->reason,
                                    saturatingDistance(entry.offsetMs, representativeOffsetMs),
                                    representative->preservesVisualState()});
        }
    }
    std::ranges::sort(plan.aliases, Text::Less(), &AgentVisualEvidenceAlias::omittedAssetID);
    stats.status = status(plan);
    return plan;
}
