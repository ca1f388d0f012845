#pragma once

#include <QString>

#include <map>
#include <mutex>
#include <optional>

/// Knows in which folders the downloaded parts of the application lie. Whoever installs or checks such a part keeps it
/// up to date. Never looks at the disk; for all threads.
class RuntimeAssetLocations {
  public:
    /// Nothing while the asset is not installed.
    std::optional<QString> folder(const QString& assetID) const;

    void add(const QString& assetID, const QString& folder);
    void remove(const QString& assetID);

  private:
    mutable std::mutex mutex_;
    std::map<QString, QString> folders_;
};
