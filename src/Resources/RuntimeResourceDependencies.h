#pragma once

#include "Core/Async/Async.h"
#include "Resources/RuntimeAssetCatalog.h"

#include <functional>

/// Hears the fraction of a download, from 0 to 1; nothing once it is being verified. On the interface thread, and never
/// after the work that reports it has ended.
using RuntimeAssetProgress = std::function<void(std::optional<double>)>;

/// All that a RuntimeResourceManager does outside itself to prepare something.
struct RuntimeResourceDependencies {
    std::function<RuntimeAssetCatalog()> catalog;
    /// Whether the system's own recogniser works for the language.
    std::function<Async<bool>(QString localeIdentifier)> prepareApple;
    /// Whether the speech model is in place and undamaged.
    std::function<Async<bool>()> whisperReady;
    /// Makes sure that the speech model can be loaded.
    std::function<Async<>(QString localeIdentifier)> prepareWhisper;
    /// The asset's folder, if it is installed and undamaged.
    std::function<Async<std::optional<QString>>(RuntimeAsset)> existing;
    std::function<Async<QString>(RuntimeAsset, RuntimeAssetProgress)> install;
};
