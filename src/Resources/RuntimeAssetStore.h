#pragma once

#include "Core/Files/RuntimeAssetLocations.h"
#include "Network/LLMHTTPTransport.h"
#include "Resources/RuntimeAssetCatalog.h"
#include "Resources/RuntimeAssetTransfer.h"

/// Keeps the downloaded parts of the application, each version of one in a folder of its own, and tells
/// RuntimeAssetLocations where they are.
///
/// Never trusts a folder: whoever asks for an asset gets it only after every file was read and held against the
/// catalog. Install one asset after the other. For the interface thread.
class RuntimeAssetStore {
  public:
    using CapacityProbe = std::function<qint64(const QString& folder)>;
    /// Free bytes; 0 when the system does not tell.
    static qint64 availableCapacity(const QString& folder);

    /// `root` must lie behind no link.
    RuntimeAssetStore(Clock& clock, LLMHTTPTransport& network, QString root, RuntimeAssetLocations& locations,
                      CapacityProbe capacityProbe = availableCapacity);

    /// The folder of the asset; nothing when it is not installed, or not exactly as the catalog has it.
    Async<std::optional<QString>> existing(RuntimeAsset asset);

    /// Its folder as well, after a download if there is none. Throws RuntimeAssetError, DownloadError and FileError. An
    /// interrupted download is continued the next time.
    Async<QString> install(RuntimeAsset asset, RuntimeAssetProgress progress);

  private:
    Clock& clock_;
    LLMHTTPTransport& network_;
    const QString root_;
    RuntimeAssetLocations& locations_;
    const CapacityProbe capacityProbe_;
};
