#include "Bundle/Build/BundleAssetStaging.h"

#include "Bundle/VisualEvidence/AgentVisualEvidenceAsset.h"
#include "Core/Files/Copy.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/InParallel.h"
#include "Core/Models/Bundle/VantleBundleError.h"
#include "Core/Text/Canonical.h"

#include <algorithm>
#include <mutex>
#include <set>

using namespace Qt::StringLiterals;

namespace {

/// Nothing when the file is missing.
std::optional<InputFile> openedSource(const BundleAssetSource& asset) {
    try {
        InputFile file(asset.sourcePath);
        if (AssetRecord::isEmptyPicture(asset.mimeType, file.size())) return std::nullopt;
        return file;
    } catch (const FileError& error) {
        if (error.kind() == FileError::Kind::missing) return std::nullopt;
        if (error.kind() == FileError::Kind::unsafe) throw VantleBundleError::unsupportedAsset(asset.sourcePath);
        throw;
    }
}

/// The screenshots among the assets that the agent does not get.
class LeftOut {
  public:
    explicit LeftOut(const AgentVisualEvidencePlan& plan)
        : retained_(plan.retainedAssetIDs.begin(), plan.retainedAssetIDs.end()) {
        for (const AgentVisualEvidenceAlias& alias : plan.aliases) aliases_.emplace(alias.omittedAssetID, &alias);
    }

    bool contains(const BundleAssetSource& asset) const {
        return AgentVisualEvidenceAsset::isVisual(asset.kind, asset.mimeType) && !retained_.contains(asset.id);
    }

    void describe(AssetRecord& record) const {
        record.status = AssetRecord::Status::omittedFromAgentView;
        const auto alias = aliases_.find(record.id);
        if (alias == aliases_.end()) return;
        record.status = AssetRecord::Status::representedByAlias;
        record.representativeAssetID = alias->second->representativeAssetID;
        record.representationPreservesVisualState = alias->second->preservesVisualState;
    }

  private:
    std::set<QString, Text::Less> retained_;
    std::map<QString, const AgentVisualEvidenceAlias*, Text::Less> aliases_;
};

AssetRecord recordOf(const BundleAssetSource& asset) {
    return {.id = asset.id,
            .kind = asset.kind,
            .relativePath = asset.relativePath,
            .mimeType = asset.mimeType,
            .capturedAtMs = asset.capturedAtMs,
            .sourceEventID = asset.sourceEventID,
            .derivedFrom = asset.derivedFrom,
            .riskFindingRefs = asset.riskFindingRefs};
}

/// Returns the file in the folder.
InputFile bringInto(const QString& folder, const InputFile& source, AssetRecord& record,
                    const BundleAssetStaging::Digests& movable, const StopCheck& check) {
    const QString path = folder + u'/' + record.relativePath;
    Files::ensureFolder(Paths::parent(path));
    const auto digest = movable.find(record.id);
    if (digest != movable.end()) {
        Files::move(source.path(), path, Storage::temporary);
    } else {
        Files::linkOrCopy(source, path, check, Storage::temporary);
    }
    InputFile file(path);
    record.status = AssetRecord::Status::present;
    record.byteSize = file.size();
    record.sha256 = digest != movable.end() ? digest->second : VantleFileHash::hexDigest(file, check);
    return file;
}

}  // namespace

void BundleAssetStaging::validateProducerResourceBudget(const std::vector<BundleAssetSource>& assets,
                                                        const AgentVisualEvidencePlan& plan, quint64 documentCount,
                                                        const BundleArchivePreflight& preflight,
                                                        const StopCheck& check) {
    const LeftOut leftOut(plan);
    std::vector<BundleArchivePreflight::ProducerEntry> entries;
    for (const BundleAssetSource& asset : assets) {
        check();
        if (leftOut.contains(asset)) continue;
        if (const auto source = openedSource(asset)) {
            entries.push_back({asset.relativePath, static_cast<quint64>(source->size())});
        }
    }
    preflight.validateProducerEntries(entries, documentCount, check);
}

StagedAssets BundleAssetStaging::stageAssets(const std::vector<BundleAssetSource>& assets,
                                             const AgentVisualEvidencePlan& plan, const QString& folder,
                                             const StopCheck& check, const Digests& movable) {
    const LeftOut leftOut(plan);
    StagedAssets staged;
    std::ranges::transform(assets, std::back_inserter(staged.records), recordOf);
    std::vector<std::optional<QString>> texts(assets.size());
    std::mutex mutex;
    inParallel(assets.size(), [&](std::size_t index) {
        check();
        AssetRecord& record = staged.records[index];
        if (const auto source = openedSource(assets[index]); !source) {
            record.status = AssetRecord::Status::missing;
        } else if (leftOut.contains(assets[index])) {
            record.byteSize = source->size();
            leftOut.describe(record);
        } else {
            const InputFile file = bringInto(folder, *source, record, movable, check);
            texts[index] = BundleRiskScanner::textIn(file);
            const std::scoped_lock lock(mutex);
            staged.hashedFiles.emplace(record.relativePath, file.identity());
        }
    });
    for (std::size_t index = 0; index < assets.size(); ++index) {
        const AssetRecord& record = staged.records[index];
        if (texts[index]) staged.textAssets.push_back({record.id, *texts[index]});
        if (record.status == AssetRecord::Status::missing) {
            staged.failureReasons.push_back(u"Missing asset %1 at %2"_s.arg(record.id, record.relativePath));
        }
    }
    return staged;
}

void BundleAssetStaging::requireUnwritten(const QString& relativePath, const QString& folder,
                                          const std::map<QString, FileIdentity>& hashedFiles) {
    const auto hashed = hashedFiles.find(relativePath);
    if (hashed == hashedFiles.end()) return;
    const auto packed = Files::identity(folder + u'/' + relativePath);
    if (!packed || !packed->hasSameContent(hashed->second)) {
        throw VantleBundleError::invalidBundle(u"A file was changed while it was packed: "_s + relativePath);
    }
}
