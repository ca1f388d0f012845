#include "Bundle/VisualEvidence/VisualEvidenceCandidates.h"

#include "Bundle/VisualEvidence/AssetEvents.h"
#include "Bundle/VisualEvidence/NearestContext.h"
#include "Core/Models/Session/ContainedPicture.h"
#include "Core/Saturating.h"

#include <algorithm>
#include <ranges>

using Candidate = VisualEvidenceCandidate;
using Reason = AgentVisualEvidenceReason;

namespace {

Candidate makeCandidate(const AgentVisualEvidenceAsset& asset, const std::vector<const SessionEvent*>& events,
                        const std::vector<ContextSnapshot>& contexts) {
    Candidate candidate{.asset = asset, .contextRef = asset.contextRef};
    candidate.offsetMs = asset.capturedAtMs.value_or(events.empty() ? 0 : events.front()->offsetMs);
    if (!candidate.contextRef) candidate.contextRef = firstContextRef(events);
    if (!candidate.contextRef) candidate.contextRef = nearestContextRef(candidate.offsetMs, contexts);
    if (asset.sourceEventID) candidate.sourceEventIDs.insert(*asset.sourceEventID);
    for (const SessionEvent* event : events) candidate.sourceEventIDs.insert(event->id);
    return candidate;
}

}  // namespace

AgentVisualEvidenceTier Candidate::tier() const { return std::ranges::min(reasons | std::views::transform(tierOf)); }

void Candidate::replace(const Candidate& other) {
    reasons.insert(other.reasons.begin(), other.reasons.end());
    isNamed |= other.isNamed;
}

VisualEvidenceCandidates::VisualEvidenceCandidates(const std::vector<AgentVisualEvidenceAsset>& assets,
                                                   const std::vector<SessionEvent>& events,
                                                   const std::vector<ContextSnapshot>& contexts) {
    const AssetEvents assetEvents(events);
    std::map<QString, Candidate, Text::Less> byID;
    for (const AgentVisualEvidenceAsset& asset : assets) {
        if (!AgentVisualEvidenceAsset::isVisual(asset.kind, asset.mimeType)) continue;
        byID.emplace(asset.id, makeCandidate(asset, assetEvents.of(asset.id, asset.sourceEventID), contexts));
    }
    for (auto& [id, candidate] : byID) candidates_.push_back(std::move(candidate));
    std::ranges::stable_sort(candidates_, {}, &Candidate::offsetMs);
    for (const Candidate& candidate : candidates_) {
        places_.emplace(candidate.asset.id, captures_.size());
        captures_.push_back({candidate.offsetMs, candidate.contextRef, captures_.size()});
    }
    for (const SessionEvent& event : events) {
        if (const auto picture = ContainedPicture::of(event)) {
            const auto earlier = places_.find(picture->earlier), later = places_.find(picture->later);
            const bool areThere = earlier != places_.end() && later != places_.end();
            if (areThere && earlier->second < later->second) candidates_[earlier->second].containedIn = picture->later;
        }
        for (const QString& assetID : event.assetRefs) {
            const auto place = places_.find(assetID);
            if (place != places_.end()) reappearances_.push_back({event.offsetMs, event.contextRef, place->second});
        }
    }
}

const Candidate* VisualEvidenceCandidates::find(const QString& assetID) const {
    const auto place = places_.find(assetID);
    return place == places_.end() ? nullptr : &candidates_[place->second];
}

void VisualEvidenceCandidates::addReason(const QString& assetID, Reason reason) {
    const auto place = places_.find(assetID);
    if (place != places_.end()) candidates_[place->second].reasons.insert(reason);
}

void VisualEvidenceCandidates::setNamed(const QString& assetID) {
    const auto place = places_.find(assetID);
    if (place != places_.end()) candidates_[place->second].isNamed = true;
}

bool VisualEvidenceCandidates::attach(const VisualEvidenceAnchor& anchor, qint64 maximumDistanceMs) {
    Sightings evidence = namedBy(anchor);
    if (anchor.displayID) evidence = bestOf(evidence, anchor);
    if (evidence.empty()) evidence = bestOf(near(anchor, captures_, maximumDistanceMs), anchor);
    // No new screenshot is kept of a screen that looks as before: the events name the old one.
    if (evidence.empty()) evidence = bestOf(near(anchor, reappearances_, maximumDistanceMs), anchor);
    for (const Sighting& sighting : evidence) {
        Candidate& candidate = candidates_[sighting.place];
        candidate.reasons.insert(anchor.reason);
        if (anchor.eventID) candidate.sourceEventIDs.insert(*anchor.eventID);
        if (anchor.transcriptSegmentID) candidate.transcriptSegmentIDs.insert(*anchor.transcriptSegmentID);
    }
    return !evidence.empty();
}

VisualEvidenceCandidates::Sightings VisualEvidenceCandidates::namedBy(const VisualEvidenceAnchor& anchor) const {
    const auto display = [&](const Sighting& sighting) { return candidates_[sighting.place].asset.displayID; };
    Sightings named;
    for (const QString& assetID : anchor.directAssetIDs) {
        const auto place = places_.find(assetID);
        if (place != places_.end()) named.push_back(captures_[place->second]);
    }
    if (anchor.displayID && std::ranges::any_of(named, [&](const Sighting& s) { return display(s).has_value(); })) {
        std::erase_if(named, [&](const Sighting& sighting) { return display(sighting) != anchor.displayID; });
    }
    return named;
}

VisualEvidenceCandidates::Sightings VisualEvidenceCandidates::near(const VisualEvidenceAnchor& anchor,
                                                                   const Sightings& sightings,
                                                                   qint64 maximumDistanceMs) const {
    const qint64 earliestMs = saturatingSubtract(anchor.offsetMs, maximumDistanceMs);
    const qint64 latestMs = saturatingAdd(anchor.offsetMs, maximumDistanceMs);
    Sightings found;
    for (auto sighting = std::ranges::lower_bound(sightings, earliestMs, {}, &Sighting::offsetMs);
         sighting != sightings.end() && sighting->offsetMs <= latestMs; ++sighting) {
        const bool isOfContext = !anchor.contextRef || sighting->contextRef == anchor.contextRef;
        const bool isOfDisplay = !anchor.displayID || candidates_[sighting->place].asset.displayID == anchor.displayID;
        if (isOfContext && isOfDisplay) found.push_back(*sighting);
    }
    return found;
}

VisualEvidenceCandidates::Sightings VisualEvidenceCandidates::bestOf(const Sightings& sightings,
                                                                     const VisualEvidenceAnchor& anchor) {
    const auto mismatch = [&](const Sighting& sighting) {
        const bool isElsewhere = anchor.contextRef && sighting.contextRef != anchor.contextRef;
        return std::tuple(isElsewhere, isElsewhere && sighting.contextRef.has_value(),
                          anchor.preferAfter && sighting.offsetMs < anchor.offsetMs,
                          saturatingDistance(sighting.offsetMs, anchor.offsetMs), sighting.place);
    };
    const auto best = std::ranges::min_element(sightings, {}, mismatch);
    return best == sightings.end() ? Sightings() : Sightings{*best};
}
