#pragma once

#include "Bundle/Archive/BundleArchivePreflight.h"
#include "Bundle/Build/BundleRiskScanner.h"
#include "Bundle/VisualEvidence/AgentVisualEvidencePlan.h"
#include "Core/Models/Bundle/VantleBundleBuildRequest.h"
#include "Core/Models/Session/AssetRecord.h"
#include "Core/Text/Canonical.h"

#include <map>

/// What became of the asset files of a request. All lists are in the order of the assets.
struct StagedAssets {
    std::vector<AssetRecord> records;  ///< one for each asset, also for those without a file in the bundle
    std::vector<QString> failureReasons;
    std::vector<BundleRiskScanner::TextAsset> textAssets;
    std::map<QString, FileIdentity> hashedFiles;  ///< by their paths in the bundle
};

/// Brings the asset files of a recording into the folder from which a bundle is packed: all but the screenshots that
/// the plan leaves out. The files themselves are only read.
///
/// A missing file is no failure. Anything but a plain file is: VantleBundleError with `unsupportedAsset`. Everything
/// else is a FileError, or what `check` throws.
namespace BundleAssetStaging {

/// Refuses, before anything is written, more or larger files than an archive may hold, with a
/// BundleArchivePreflightError. `documentCount` more files will come to them.
void validateProducerResourceBudget(const std::vector<BundleAssetSource>& assets, const AgentVisualEvidencePlan& plan,
                                    quint64 documentCount, const BundleArchivePreflight& preflight,
                                    const StopCheck& check);

/// Hashes by asset id.
using Digests = std::map<QString, QString, Text::Less>;

/// Brings each file to its relative path below `folder`, several at once: `check` is asked from several threads. Files
/// with a known digest are moved there; they must lie on the same disk. Others get a second name there, or a copy on
/// another disk.
StagedAssets stageAssets(const std::vector<BundleAssetSource>& assets, const AgentVisualEvidencePlan& plan,
                         const QString& folder, const StopCheck& check, const Digests& movable = {});

/// Call it once the file is packed: under its first name, somebody may have written to it since it was hashed. That is
/// a VantleBundleError with `invalidBundle`.
void requireUnwritten(const QString& relativePath, const QString& folder,
                      const std::map<QString, FileIdentity>& hashedFiles);

}  // namespace BundleAssetStaging
