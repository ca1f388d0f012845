#include "Resources/RuntimeResourceDependencies.h"

#include "Capture/Transcription/AppleFileTranscriptionEngine.h"
#include "Capture/Transcription/WhisperCppTranscriptionEngine.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Resources/AssetServer.h"

namespace {

bool isTesting() {
    return qEnvironmentVariableIsSet("XCTestBundlePath") || qEnvironmentVariableIsSet("XCTestConfigurationFilePath");
}

/// A catalog with another speech model than the one this program accepts would be downloaded again and again.
RuntimeAssetCatalog catalogFor(const SpeechModel& model) {
    const RuntimeAssetCatalog catalog = RuntimeAssetCatalog::bundled();
    const std::vector<RuntimeAsset::File> accepted{{model.fileName, model.byteCount, model.sha256}};
    if (catalog.find(u"whisper")->files != accepted) throw RuntimeAssetError(RuntimeAssetError::Kind::invalidCatalog);
    return catalog;
}

}  // namespace

std::optional<RuntimeResourceDependencies> RuntimeResourceDependencies::live(RuntimeAssetStore& store,
                                                                             BundledSpeechAssets& speechModel) {
    if (assetServer().isEmpty() || isTesting()) return std::nullopt;
    return RuntimeResourceDependencies{
        .catalog = [&] { return catalogFor(speechModel.model()); },
        .prepareApple = [](QString localeIdentifier) -> Async<bool> {
            const auto engine = AppleFileTranscriptionEngine::available(localeIdentifier);
            if (!engine) co_return false;
            co_await engine->prepare(localeIdentifier);
            co_return true;
        },
        .whisperReady = [&] { return speechModel.isReady(); },
        .prepareWhisper = [&](QString localeIdentifier) -> Async<> {
            WhisperCppTranscriptionEngine engine(speechModel, [](const CaptureFailure&) {});
            co_await engine.prepare(localeIdentifier);
        },
        .existing = [&](RuntimeAsset asset) { return store.existing(std::move(asset)); },
        .install = [&](RuntimeAsset asset,
                       RuntimeAssetProgress progress) { return store.install(std::move(asset), std::move(progress)); },
    };
}
