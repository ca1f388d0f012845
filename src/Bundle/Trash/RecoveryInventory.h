#pragma once

#include "Bundle/Trash/RecoveryManifest.h"
#include "Core/StopCheck.h"

/// What lies in a folder, file by file and hashed: how the trash makes sure that nothing is lost or changed on the way
/// in and out.
namespace RecoveryInventory {

/// The files of all depths in the order of their paths, which begin with `prefix`. Throws a RecoveryStoreError for
/// links and for more than an entry may hold, and FileError. `check` is asked from several threads.
std::vector<RecoveryFileRecord> of(const QString& folder, const QString& prefix, const StopCheck& check = {});

/// True when a folder holds exactly the files that the entry has in its content folder. Throws as `of` does.
bool isContent(const QString& folder, const RecoveryManifest& manifest, const StopCheck& check = {});

}  // namespace RecoveryInventory
