#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Resources/DownloadError.h"
#include "Resources/RuntimeResourceManager.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"
#include "Support/SpeechModels.h"

using namespace std::chrono_literals;
using Phase = RuntimeResourceManager::Phase;

namespace {

const QString english = QStringLiteral("en_US");
const QString chinese = QStringLiteral("zh_CN");

class RuntimeResourceManagerTest : public testing::Test {
  protected:
    /// Which engine a finished recording gets: "none", "unavailable" when it has to wait for one.
    std::string engineFor(RuntimeResourceManager& manager, const QString& language) {
        try {
            const auto engine = runAsync(manager.fileEngine(language));
            return engine ? engine->engineIdentifier().toStdString() : "none";
        } catch (const RuntimeAssetError& error) {
            return error.kind() == RuntimeAssetError::Kind::unavailable ? "unavailable" : error.what();
        }
    }

    /// A world in which each step succeeds, unless the test says otherwise.
    RuntimeResourceDependencies world() {
        return {
            .catalog =
                [] {
                    return RuntimeAssetCatalog{
                        .assets = {{.id = QStringLiteral("whisper")}, {.id = QStringLiteral("irvessa")}}};
                },
            .prepareApple = [](const QString& language) -> Async<bool> { co_return language == english; },
            .whisperReady = []() -> Async<bool> { co_return false; },
            .prepareWhisper = [](const QString&) -> Async<> { co_return; },
            .existing = [this](RuntimeAsset asset) -> Async<std::optional<QString>> {
                if (!installed_.contains(asset.id)) co_return std::nullopt;
                co_return asset.id;
            },
            .install = [this](RuntimeAsset asset, RuntimeAssetProgress progress) -> Async<QString> {
                progress(0.5);
                co_await clock_.sleep(1min);
                progress(std::nullopt);
                if (installFailure_) std::rethrow_exception(installFailure_);
                installed_.insert(asset.id);
                co_return asset.id;
            },
        };
    }

    const TemporaryFolder folder_;
    FakeClock clock_;
    RuntimeAssetLocations locations_;
    std::set<QString> installed_;
    std::exception_ptr installFailure_;
};

}  // namespace

TEST_F(RuntimeResourceManagerTest, TakesWhatIsThereWhereNothingCanBeDownloaded) {
    const SpeechModel model = makeSpeechModel(folder_);
    BundledSpeechAssets speechModel(locations_, folder_.path("Speech Model"), model);
    RuntimeResourceManager manager(clock_, speechModel);
    manager.start(chinese);
    EXPECT_FALSE(manager.hasPendingWork());

    EXPECT_EQ(engineFor(manager, english), "apple.speech-file");
    EXPECT_EQ(engineFor(manager, chinese), "none");
    EXPECT_FALSE(manager.useWhisperAfterAppleFailure());
    EXPECT_EQ(engineFor(manager, english), "apple.speech-file");

    folder_.write("Speech Model/model.bin", "only half of it");
    EXPECT_EQ(engineFor(manager, chinese), "none");
    folder_.write("Speech Model/model.bin", folder_.read("model.bin"));
    EXPECT_EQ(engineFor(manager, chinese), "whisper.cpp-large-v3-turbo-q5_0");
    EXPECT_EQ(engineFor(manager, english), "whisper.cpp-large-v3-turbo-q5_0");
}
