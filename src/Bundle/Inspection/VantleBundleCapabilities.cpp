#include "Bundle/Inspection/VantleBundleCapabilities.h"

#include "Bundle/Inspection/VantleBundleInspection.h"
#include "Core/Text/AppText.h"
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
    if (!inspection.isTaskTold) return Reason{.kind = Reason::Kind::taskNotTold};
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

QString userFacingCapabilityReason(const VantleBundleCapabilityUnavailableReason& reason) {
    using Kind = VantleBundleCapabilityUnavailableReason::Kind;
    switch (reason.kind) {
        case Kind::unsupportedFormatVersion:
            return AppText::bilingual(
                u"这个工作包使用当前编辑器还不支持的格式（%1）。内容仍可查看，但不会冒险保存。",
                u"This bundle uses format %1, which this editor cannot safely revise yet. Its content remains "
                u"viewable.",
                {reason.detail});
        case Kind::missingRequiredEntry:
            return AppText::bilingual(
                u"这个早期工作包缺少生成新版本所需的内容（%1）。可以查看，但不能安全保存修改。",
                u"This earlier bundle is missing content needed for a safe new version (%1). It remains viewable.",
                {reason.detail});
        case Kind::incompleteAssetInventory:
            return AppText::bilingual(
                u"这个工作包有原始材料缺失。可以查看现有内容，但不能把不完整材料伪装成可安全编辑。",
                u"Some original material is missing. Existing content remains viewable, but the incomplete bundle "
                u"cannot be safely revised.");
        case Kind::integrityNotDeclared:
            return AppText::bilingual(u"这个早期工作包没有完整校对记录。可以查看，但不能确保安全地生成新版本。",
                                      u"This earlier bundle has no complete verification record. It remains viewable, "
                                      u"but a safe new version cannot be guaranteed.");
        case Kind::noScreenshotInventory:
            return AppText::bilingual(u"这个工作包没有可移除的截图记录。",
                                      u"This bundle has no screenshot records that can be removed.");
        case Kind::taskNotTold:
            return AppText::bilingual(u"它交给 Agent 的任务与这里显示的不同。可以查看，但不能修改。",
                                      u"It tells an agent another task than you see here. You can look at it, but not "
                                      u"change it.");
    }
    Q_UNREACHABLE();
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
