#pragma once

#include "Capture/Transcription/BundledSpeechAssets.h"
#include "Resources/RuntimeAssetStore.h"

/// All that a RuntimeResourceManager does outside itself to prepare something.
struct RuntimeResourceDependencies {
    /// The real ones. Nothing where this build has no server to download from, and where the environment has one of the
    /// variables of a test run.
    static std::optional<RuntimeResourceDependencies> live(RuntimeAssetStore& store, BundledSpeechAssets& speechModel);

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
