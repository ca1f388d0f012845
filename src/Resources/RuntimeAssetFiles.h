#pragma once

#include "Core/StopCheck.h"
#include "Resources/RuntimeAssetCatalog.h"

/// Holds what lies on the disk against the catalog. All throw RuntimeAssetError, FileError and what `check` throws, and
/// may take seconds.
namespace RuntimeAssetFiles {

/// `unsafePath` when the path leads through a link. Its end may be missing.
void refuseLinks(const QString& path);

/// `corrupt` unless the folder holds exactly the asset's files, folders aside.
void checkFolder(const QString& folder, const RuntimeAsset& asset, const StopCheck& check);

/// Puts the asset's files into an empty folder. Its download stays, so that an interruption costs nobody another one.
/// `corrupt` unless it is right.
void unpack(const QString& download, const RuntimeAsset& asset, const QString& folder, const StopCheck& check);

}  // namespace RuntimeAssetFiles
