#pragma once

#include "Bundle/Trash/RecoveryManifest.h"

/// Makes the manifest of an entry of the trash again, from its files.
namespace RecoveryRepair {

/// Nothing when the folder holds neither a task nor a recording. A task whose ZIP does not prove to be whole gets a
/// hash that no file has: it can be deleted, and not restored. Reads every file.
std::optional<RecoveryManifest> manifestOf(const QUuid& id, const QString& folder);

}  // namespace RecoveryRepair
