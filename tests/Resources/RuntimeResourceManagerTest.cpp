#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Resources/DownloadError.h"
#include "Resources/RuntimeResourceManager.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"
#include "Support/SpeechModels.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Phase = RuntimeResourceManager::Phase;

namespace {

const QString english = u"en_US"_s;
const QString chinese = u"zh_CN"_s;

class RuntimeResourceManagerTest : public testing::Test {
  protected:
    /// Which engine a finished recording gets: "none", or "unavailable" when it has to wait for one, or why the model
    /// can't be used.
    static std::string engineFor(RuntimeResourceManager& manager, const QString& language) {
        try {
            const auto engine = runAsync(manager.fileEngine(language));
            return engine ? engine->engineIdentifier().toStdString() : "none";
        } catch (const RuntimeAssetError& error) {
            return error.kind() == RuntimeAssetError::Kind::unavailable ? "unavailable" : error.what();
        } catch (const BundledSpeechAssetError& error) {
            return error.what();
        }
    }

    /// A server from which each download takes a minute, and a system that understands English.
    RuntimeResourceDependencies server() {
        const RuntimeAssetCatalog catalog{.assets = {{.id = u"whisper"_s}, {.id = u"irvessa"_s}}};
        return {
            .catalog = [catalog] { return catalog; },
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
                if (!isConnected_) throw DownloadError(DownloadError::Kind::notConnected);
                progress(std::nullopt);
                installed_.insert(asset.id);
                co_return asset.id;
            },
        };
    }

    const TemporaryFolder folder_;
    FakeClock clock_;
    RuntimeAssetLocations locations_;
    BundledSpeechAssets speechModel_{locations_, folder_.path("Speech Model"), makeSpeechModel(folder_)};
    std::set<QString> installed_;
    bool isConnected_ = true;
};

}  // namespace

TEST_F(RuntimeResourceManagerTest, TakesWhatIsThereWhereNothingCanBeDownloaded) {
    RuntimeResourceManager manager(clock_, speechModel_);
    manager.start(chinese);
    EXPECT_FALSE(manager.hasPendingWork());
    waitUntil([&] { return manager.lacksSpeech(); });
    manager.stop();
    manager.start(english);
    waitUntil([&] { return !manager.lacksSpeech(); });

    EXPECT_EQ(engineFor(manager, english), "apple.speech-file");
    EXPECT_EQ(engineFor(manager, chinese), "none");
    EXPECT_FALSE(manager.useWhisperAfterAppleFailure());
    EXPECT_EQ(engineFor(manager, english), "apple.speech-file");

    folder_.write("Speech Model/model.bin", "only half of it");
    EXPECT_THAT(engineFor(manager, chinese), testing::HasSubstr("unexpected size"));
    EXPECT_EQ(engineFor(manager, english), "apple.speech-file");
    manager.retry();
    waitUntil([&] { return manager.speechPhase() == Phase::failed; });
    EXPECT_THAT(manager.speechMessage().toStdString(), testing::HasSubstr("unexpected size"));
    folder_.write("Speech Model/model.bin", folder_.read("model.bin"));
    EXPECT_EQ(engineFor(manager, chinese), "whisper.cpp-large-v3-turbo-q5_0");
    EXPECT_EQ(engineFor(manager, english), "whisper.cpp-large-v3-turbo-q5_0");
    folder_.write("Speech Model/model.bin", folder_.read("model.bin").replace("Hello", "Other"));
    EXPECT_THAT(engineFor(manager, chinese), testing::HasSubstr("integrity check"));
}

TEST_F(RuntimeResourceManagerTest, DownloadsUntilItHasEverything) {
    RuntimeResourceManager manager(clock_, speechModel_, server());
    int timesReady = 0;
    QObject::connect(&manager, &RuntimeResourceManager::speechReady, [&] { ++timesReady; });
    QString failure;
    QObject::connect(&manager, &RuntimeResourceManager::speechFailed, [&](const QString& reason) { failure = reason; });
    bool hasArtwork = false;
    QObject::connect(&manager, &RuntimeResourceManager::personaReady, [&] { hasArtwork = true; });
    QObject::connect(&manager, &RuntimeResourceManager::changed,
                     [&] { EXPECT_EQ(manager.personaPhase() == Phase::ready, hasArtwork); });
    isConnected_ = false;
    manager.start(chinese);
    clock_.advance(59s);
    EXPECT_EQ(manager.speechPhase(), Phase::downloading);
    EXPECT_EQ(manager.speechProgress(), 0.5);
    clock_.advance(1s);
    EXPECT_EQ(manager.speechPhase(), Phase::failed);
    EXPECT_EQ(manager.speechMessage(), u"No network connection"_s);
    EXPECT_EQ(failure, manager.speechMessage()) << "for the recordings that wait";

    isConnected_ = true;
    clock_.advance(30s);
    EXPECT_EQ(manager.speechPhase(), Phase::downloading);
    clock_.advance(1min);
    EXPECT_EQ(manager.speechPhase(), Phase::ready);
    EXPECT_EQ(manager.speechMessage(), u"Speech is ready"_s);
    EXPECT_EQ(manager.personaPhase(), Phase::downloading);
    clock_.advance(1min);
    EXPECT_EQ(manager.personaPhase(), Phase::ready);
    EXPECT_FALSE(manager.hasPendingWork());
    EXPECT_EQ(timesReady, 1);
}

TEST_F(RuntimeResourceManagerTest, HasInstalledArtworkWhileSpeechIsStillDownloaded) {
    installed_.insert(u"irvessa"_s);
    RuntimeResourceManager manager(clock_, speechModel_, server());
    manager.start(chinese);
    clock_.advance(0s);
    EXPECT_EQ(manager.personaPhase(), Phase::ready);
    EXPECT_EQ(manager.speechPhase(), Phase::downloading);
}

TEST_F(RuntimeResourceManagerTest, LetsRecordingsWaitOnlyWhileItPreparesABetterEngine) {
    RuntimeResourceManager manager(clock_, speechModel_, server());
    manager.start(english);
    clock_.advance(0s);
    EXPECT_EQ(manager.speechPhase(), Phase::ready) << "with the system's recogniser, without a download";
    EXPECT_EQ(engineFor(manager, english), "apple.speech-file");

    EXPECT_TRUE(manager.useWhisperAfterAppleFailure());
    EXPECT_EQ(engineFor(manager, english), "unavailable");
    EXPECT_TRUE(manager.hasPendingWork());
    clock_.advance(1min);
    EXPECT_EQ(manager.speechPhase(), Phase::ready);
    EXPECT_TRUE(installed_.contains(u"whisper"_s));
}

TEST_F(RuntimeResourceManagerTest, DownloadsNothingWithoutConsent) {
    RuntimeResourceManager manager(clock_, speechModel_, server(), true);
    manager.start(chinese);
    manager.approvePreparation(true);
    EXPECT_FALSE(manager.hasPendingWork());
    EXPECT_EQ(manager.speechPhase(), Phase::awaitingConsent);
    EXPECT_EQ(manager.personaPhase(), Phase::awaitingConsent);
    manager.approvePreparation(false);
    clock_.advance(2min);
    EXPECT_EQ(manager.speechPhase(), Phase::ready);
    EXPECT_EQ(manager.personaPhase(), Phase::ready);
}

TEST_F(RuntimeResourceManagerTest, DownloadsArtworkOnlyForThoseWhoWantIt) {
    RuntimeResourceManager manager(clock_, speechModel_, server(), true);
    manager.start(chinese);
    manager.approvePreparation(false);
    clock_.advance(10min);
    EXPECT_EQ(manager.speechPhase(), Phase::ready);
    EXPECT_EQ(manager.personaPhase(), Phase::awaitingConsent);
    EXPECT_EQ(installed_, std::set{u"whisper"_s});
    manager.approvePreparation(true);
    clock_.advance(1min);
    EXPECT_EQ(manager.personaPhase(), Phase::ready);
}

TEST_F(RuntimeResourceManagerTest, StopsAndBeginsAnewAtOnce) {
    RuntimeResourceManager manager(clock_, speechModel_, server());
    manager.start(chinese);
    clock_.advance(30s);
    manager.retry();
    clock_.advance(59s);
    EXPECT_EQ(manager.speechPhase(), Phase::downloading) << "the first download has ended nothing";
    manager.stop();
    EXPECT_FALSE(manager.hasPendingWork());
    clock_.advance(10min);
    EXPECT_EQ(manager.speechPhase(), Phase::downloading);
    EXPECT_TRUE(installed_.empty());
}
