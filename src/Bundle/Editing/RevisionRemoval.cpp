#include "Bundle/Editing/RevisionRemoval.h"

#include "Bundle/Build/ContextContract/EvidenceReferences.h"
#include "Bundle/Build/ContextContract/VisibleStates.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using AssetIDs = RevisionRemoval::AssetIDs;

/// The ids with those of all assets that depend on them.
AssetIDs withDependents(AssetIDs ids, const std::vector<AssetRecord>& assets) {
    const auto isIncluded = [&ids](const QString& id) { return ids.contains(id); };
    std::size_t count = 0;
    while (count != ids.size()) {
        count = ids.size();
        for (const AssetRecord& asset : assets) {
            const bool isRepresented = asset.representativeAssetID && isIncluded(*asset.representativeAssetID);
            if (isRepresented || std::ranges::any_of(asset.derivedFrom, isIncluded)) ids.insert(asset.id);
        }
    }
    return ids;
}

}  // namespace

RevisionRemoval::RevisionRemoval(const VantleBundleDraft& draft)
    : removedAssetIDs(withDependents(draft.deletedScreenshotAssetIDs(), draft.source().assetRecords)) {
    const VantleBundleInspection& source = draft.source();
    const auto isRemoved = [this](const QString& id) { return removedAssetIDs.contains(id); };
    if (source.visualEvidencePlan) {
        for (const AgentVisualFrameManifestEntry& frame : source.visualEvidencePlan->frameManifestEntries) {
            const bool isRequired = frame.tier == AgentVisualEvidenceTier::required;
            if (isRequired && isRemoved(frame.assetID)) requiredRemovedAssetIDs.insert(frame.assetID);
        }
    } else {
        requiredRemovedAssetIDs = draft.deletedScreenshotAssetIDs();
    }
    for (const AssetRecord& asset : source.assetRecords) {
        if (isRemoved(asset.id)) removedPaths.insert(asset.relativePath);
    }
    for (const BundleTimelineEntry& entry : source.timeline) {
        if (std::ranges::none_of(entry.event.assetRefs, isRemoved)) continue;
        const bool isTextOfScreenshot = entry.event.type == VisibleStates::eventType;
        (isTextOfScreenshot ? removedEventIDs : affectedEventIDs).insert(entry.event.id);
    }
}

AssetReferenceResolver::AssetReferenceResolver(const std::vector<AssetRecord>& assets, const RevisionRemoval& removal)
    : removal_(removal) {
    for (const AssetRecord& asset : assets) assets_.emplace(asset.id, &asset);
    for (const AssetRecord& asset : assets) {
        const std::optional<QString> survivor = resolve(asset.id);
        if (survivor) survivingPaths_.emplace(asset.relativePath, assets_.at(*survivor)->relativePath);
    }
}

std::optional<QString> AssetReferenceResolver::resolve(const QString& assetID) const {
    AssetIDs visited;
    std::optional<QString> id = assetID;
    while (id && !removal_.removedAssetIDs.contains(*id) && visited.insert(*id).second) {
        const auto asset = assets_.find(*id);
        if (asset == assets_.end()) break;
        if (asset->second->status == AssetRecord::Status::present) return asset->second->id;
        id = asset->second->representativeAssetID;
    }
    return std::nullopt;
}

bool AssetReferenceResolver::hasOnlyStandIn(const QString& assetID) const {
    const auto asset = assets_.find(assetID);
    return asset != assets_.end() && asset->second->representationPreservesVisualState == false;
}

std::vector<QString> AssetReferenceResolver::resolveAll(const std::vector<QString>& assetIDs) const {
    std::vector<QString> survivors;
    for (const QString& id : assetIDs) {
        if (const auto survivor = resolve(id)) survivors.push_back(*survivor);
    }
    return Text::withoutRepeats(survivors);
}

JSONValue AssetReferenceResolver::rewritePayload(JSONValue value, AssetIDs& unresolved) const {
    if (const QString* text = value.string()) return rewritten(*text, unresolved);
    if (auto* members = value.object()) {
        for (auto& [key, member] : *members) member = rewritePayload(std::move(member), unresolved);
    } else if (auto* elements = value.array()) {
        for (JSONValue& element : *elements) element = rewritePayload(std::move(element), unresolved);
    }
    return value;
}

QString AssetReferenceResolver::rewritten(const QString& text, AssetIDs& unresolved) const {
    const bool isRemoved = removal_.removedAssetIDs.contains(text) || removal_.removedPaths.contains(text);
    if (isRemoved) return EvidenceReferences::removedByUser;
    if (!assets_.contains(text)) {
        const auto path = survivingPaths_.find(text);
        return path == survivingPaths_.end() ? text : path->second;
    }
    if (const auto survivor = resolve(text)) return *survivor;
    unresolved.insert(text);
    return u"source-not-materialized"_s;
}
