#include "Bundle/Inspection/VantleBundleCapabilities.h"

#include "Bundle/Inspection/ShownTask.h"
#include "Core/Text/Canonical.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

using Capability = VantleBundleCapability;
using Reason = VantleBundleCapabilityUnavailableReason;

std::optional<Reason> reasonAgainstEditing(const VantleBundleInspection& inspection) {
    const std::optional<int> version = inspection.formatMajorVersion;
    if (!version || *version < 1 || *version > 6) {
        return Reason{Reason::Kind::unsupportedFormatVersion, version ? QString::number(*version) : u"unknown"_s};
    }
    if (inspection.integrityStatus == VantleBundleIntegrityStatus::notDeclared) {
        return Reason{.kind = Reason::Kind::integrityNotDeclared};
    }

    const std::set<QString, Text::Less> files(inspection.archiveEntries.begin(), inspection.archiveEntries.end());
    for (const QString& name :
         {u"manifest.json"_s, u"TASK.md"_s, u"timeline.jsonl"_s, u"transcript.jsonl"_s, u"assets.jsonl"_s}) {
        if (!files.contains(name)) return Reason{Reason::Kind::missingRequiredEntry, name};
    }
    if (Text::isBlank(inspection.taskMarkdown.value_or(QString()))) {
        return Reason{Reason::Kind::missingRequiredEntry, u"TASK.md"_s};
    }

    std::set<QString, Text::Less> missing;
    for (const AssetRecord& asset : inspection.assetRecords) {
        if (asset.status == AssetRecord::Status::present && !files.contains(asset.relativePath)) {
            missing.insert(asset.relativePath);
        }
    }
    if (!missing.empty()) return Reason{Reason::Kind::incompleteAssetInventory, *missing.begin()};
    if (!ShownTask::isToldToAgents(inspection)) return Reason{.kind = Reason::Kind::taskNotTold};
    return std::nullopt;
}

bool isScreenshot(const AssetRecord& asset) {
    return VantleBundleMediaItem::kindOf(asset) == VantleBundleMediaKind::screenshot;
}

}  // namespace

QString VantleBundleCapabilityUnavailableReason::userFacingDescription() const {
    switch (kind) {
        case Kind::unsupportedFormatVersion:
            return u"The source bundle has the format version %1. It can be inspected, but only the versions 1 to 6 can be edited."_s
                .arg(detail);
        case Kind::missingRequiredEntry:
            return u"The source bundle is missing "_s + detail +
                   u", so a safe derived revision cannot be reconstructed."_s;
        case Kind::incompleteAssetInventory:
            return u"The source asset inventory cannot be materialized safely: "_s + detail;
        case Kind::integrityNotDeclared:
            return u"The source bundle has no checksums.sha256, so its bytes cannot be verified before editing."_s;
        case Kind::noScreenshotInventory:
            return u"This bundle has no screenshot records that can be removed."_s;
        case Kind::taskNotTold:
            return u"An agent would read another task in it than its page shows."_s;
    }
}

VantleBundleCapabilities VantleBundleCapabilities::of(const VantleBundleInspection& inspection) {
    const std::optional<Reason> againstEditing = reasonAgainstEditing(inspection);
    VantleBundleCapabilities capabilities{{
        {Capability::inspectContent, {}},
        {Capability::extractOriginalMedia, {}},
        {Capability::createThumbnail, {}},
        {Capability::createRevision, {againstEditing}},
        {Capability::removeScreenshot, {againstEditing}},
        {Capability::addSupplement, {againstEditing}},
        {Capability::editUserTask, {againstEditing}},
        {Capability::editWorkflow, {againstEditing}},
    }};
    if (!againstEditing && std::ranges::none_of(inspection.assetRecords, isScreenshot)) {
        capabilities.values[Capability::removeScreenshot] = {Reason{.kind = Reason::Kind::noScreenshotInventory}};
    }
    return capabilities;
}

VantleBundleCapabilityAvailability VantleBundleCapabilities::operator[](VantleBundleCapability capability) const {
    const auto found = values.find(capability);
    if (found != values.end()) return found->second;
    return {Reason{Reason::Kind::missingRequiredEntry, u"capability metadata"_s}};
}
