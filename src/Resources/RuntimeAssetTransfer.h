#pragma once

#include "Network/LLMHTTPTransport.h"
#include "Resources/RuntimeAssetCatalog.h"

#include <functional>
#include <optional>

/// Hears the fraction of a download, from 0 to 1, and nothing once it is being verified. On the interface thread, and
/// never after the work that reports it has ended.
using RuntimeAssetProgress = std::function<void(std::optional<double>)>;

/// Downloads one asset into a file, from its own server only and never without encryption.
///
/// What has arrived stays in the file when the download fails or is cancelled, and the next transfer goes on from
/// there. Whether the content is right is for the caller to check. For the interface thread.
class RuntimeAssetTransfer {
  public:
    RuntimeAssetTransfer(Clock& clock, LLMHTTPTransport& network, RuntimeAsset asset, QString path,
                         RuntimeAssetProgress progress);

    /// Throws DownloadError when it was interrupted, RuntimeAssetError `server` when the server has not the file, and
    /// FileError.
    Async<> download();

  private:
    Async<> receive();
    Async<bool> receiveRest();

    Clock& clock_;
    LLMHTTPTransport& network_;
    const RuntimeAsset asset_;
    const QString path_;
    const RuntimeAssetProgress progress_;
};
