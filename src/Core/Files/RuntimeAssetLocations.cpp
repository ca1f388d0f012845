#include "Core/Files/RuntimeAssetLocations.h"

std::optional<QString> RuntimeAssetLocations::folder(const QString& assetID) const {
    const std::scoped_lock lock(mutex_);
    const auto found = folders_.find(assetID);
    return found == folders_.end() ? std::nullopt : std::optional(found->second);
}

void RuntimeAssetLocations::add(const QString& assetID, const QString& folder) {
    const std::scoped_lock lock(mutex_);
    folders_.insert_or_assign(assetID, folder);
}

void RuntimeAssetLocations::remove(const QString& assetID) {
    const std::scoped_lock lock(mutex_);
    folders_.erase(assetID);
}
