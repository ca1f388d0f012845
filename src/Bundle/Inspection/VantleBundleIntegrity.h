#pragma once

#include "Bundle/Archive/VantleArchiveIO.h"
#include "Core/Models/Session/AssetRecord.h"

enum class VantleBundleIntegrityStatus {
    verified,     ///< every file of the bundle has the content that checksums.sha256 declares
    notDeclared,  ///< the bundle has no such file
};

/// Whether a work bundle holds what it says. What doesn't fit is thrown as a VantleBundleInspectionError.
namespace VantleBundleIntegrity {

/// Reads the whole archive, several files at once: `check` is asked from several threads. Nothing is written.
VantleBundleIntegrityStatus verifyChecksums(const VantleArchiveIO& archive, const StopCheck& check = {});

/// Compares the rows of assets.jsonl with the evidence files: each file needs its row, and only the rows with the
/// status `present` have files.
void validateAssetInventory(const std::vector<AssetRecord>& assets, const VantleArchiveIO& archive);

}  // namespace VantleBundleIntegrity
