#include "Resources/RuntimeResourceManager.h"

#include "Capture/Transcription/AppleFileTranscriptionEngine.h"
#include "Capture/Transcription/WhisperCppTranscriptionEngine.h"
#include "Core/ErrorReport.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Core/Text/AppText.h"
#include "Resources/DownloadError.h"

#include <QLocale>

using namespace std::chrono_literals;

namespace {

QString textOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const RuntimeAssetError& failure) {
        return failure.message();
    } catch (const DownloadError& failure) {
        return failure.message();
    } catch (...) {
        return AppText::bilingual(u"准备失败，请重试", u"Preparation failed. Please try again");
    }
}

}  // namespace

RuntimeResourceManager::RuntimeResourceManager(Clock& clock, BundledSpeechAssets& speechModel,
                                               std::optional<RuntimeResourceDependencies> dependencies,
                                               bool requiresPreparationConsent)
    : clock_(clock),
      speechModel_(speechModel),
      managesResources_(dependencies.has_value()),
      dependencies_(std::move(dependencies).value_or(RuntimeResourceDependencies())),
      localeIdentifier_(QLocale::system().name()),
      speechPreparationApproved_(!requiresPreparationConsent),
      personaPreparationApproved_(!requiresPreparationConsent) {}

QString RuntimeResourceManager::speechPhaseName() const { return rawValue(speech_.phase); }
QString RuntimeResourceManager::personaPhaseName() const { return rawValue(persona_.phase); }

void RuntimeResourceManager::start(const QString& localeIdentifier) {
    if (worker_.isBusy()) return;
    localeIdentifier_ = localeIdentifier;
    if (!managesResources()) {
        worker_.start(checkUsersModel());
        return;
    }
    if (speechPreparationApproved_ || speech_.phase == Phase::ready) {
        worker_.start(prepareUntilReady());
        return;
    }
    set(speech_, {Phase::awaitingConsent, speech_.progress,
                  AppText::bilingual(u"准备本机语音：系统资源可能需下载；备用资源约 %1 MB。可稍后准备，先保留录音。",
                                     u"Prepare on-device speech: system resources may have to be downloaded; the "
                                     u"alternative is about %1 MB. You can do this later, recordings are kept.",
                                     {speechMegabytes()})});
    awaitPersonaConsent();
}

void RuntimeResourceManager::retry() {
    stop();
    start(localeIdentifier_);
}

void RuntimeResourceManager::stop() { worker_.endAll(); }

void RuntimeResourceManager::approvePreparation(bool persona) {
    (persona ? personaPreparationApproved_ : speechPreparationApproved_) = true;
    start(localeIdentifier_);
}

void RuntimeResourceManager::requestSpeechPreparation(const QString& localeIdentifier) {
    if (!managesResources()) return;
    localeIdentifier_ = localeIdentifier;
    set(speech_, {Phase::checking, speech_.progress, AppText::bilingual(u"正在准备语音…", u"Preparing speech…")});
    retry();
}

Async<std::shared_ptr<TranscriptionEngine>> RuntimeResourceManager::fileEngine(QString localeIdentifier) {
    if (co_await speechModel_.isReady()) {
        co_return std::make_shared<WhisperCppTranscriptionEngine>(speechModel_, [](const CaptureFailure&) {});
    }
    if (!preferWhisper_) {
        if (auto engine = AppleFileTranscriptionEngine::available(localeIdentifier)) co_return std::move(engine);
    }
    if (!managesResources()) {
        if (speechModel_.refusal()) throw BundledSpeechAssetError(*speechModel_.refusal());
        co_return nullptr;
    }
    requestSpeechPreparation(localeIdentifier);
    throw RuntimeAssetError(RuntimeAssetError::Kind::unavailable);
}

bool RuntimeResourceManager::useWhisperAfterAppleFailure() {
    if (!managesResources()) return false;
    preferWhisper_ = true;
    set(speech_, {Phase::checking, speech_.progress,
                  AppText::bilingual(u"正在准备备用语音…", u"Preparing the alternative speech engine…")});
    if (persona_.phase != Phase::ready)
        set(persona_, {Phase::checking, {}, AppText::bilingual(u"等待下载", u"Waiting to download")});
    retry();
    return true;
}

Async<> RuntimeResourceManager::checkUsersModel() {
    const bool hasModel = co_await speechModel_.isReady();
    const bool lacksSpeech = !hasModel && !AppleFileTranscriptionEngine::available(localeIdentifier_);
    if (std::exchange(lacksSpeech_, lacksSpeech) != lacksSpeech) Q_EMIT changed();
    if (hasModel) {
        markSpeechReady();
    } else if (const auto& refusal = speechModel_.refusal()) {
        set(speech_, {Phase::failed,
                      {},
                      AppText::bilingual(u"语音模型文件无法使用：%1", u"The speech model can't be used: %1",
                                         {refusal->message()})});
    } else {
        set(speech_, {});
    }
}

Async<> RuntimeResourceManager::prepareUntilReady() {
    while (true) {
        const AsyncResult<void> result = co_await prepare().result();
        if (!result.error()) co_return;
        logError(result.error());
        const bool hasSpeech = speech_.phase == Phase::ready;
        Preparation& failed = hasSpeech ? persona_ : speech_;
        set(failed, {Phase::failed, failed.progress, textOf(result.error())});
        if (!hasSpeech) Q_EMIT speechFailed(speech_.message);
        co_await clock_.sleep(30s);
    }
}

Async<> RuntimeResourceManager::prepare() {
    const RuntimeAssetCatalog catalog = dependencies_.catalog();
    const RuntimeAsset* const artwork = catalog.find(u"irvessa");
    // What is installed is there at once: speech may have to be downloaded first.
    if (persona_.phase != Phase::ready && artwork && co_await dependencies_.existing(*artwork)) markPersonaReady();
    if (speech_.phase != Phase::ready) {
        const RuntimeAsset* const model = catalog.find(u"whisper");
        if (!model) throw RuntimeAssetError(RuntimeAssetError::Kind::invalidCatalog);
        co_await prepareSpeech(*model);
    }
    if (persona_.phase != Phase::ready && artwork) co_await preparePersona(*artwork);
}

Async<> RuntimeResourceManager::prepareSpeech(RuntimeAsset model) {
    set(speech_, {Phase::checking, {}, speech_.message});
    bool isInstalled = co_await dependencies_.whisperReady();
    if (!isInstalled) isInstalled = (co_await dependencies_.existing(model)).has_value();

    if (!isInstalled && !preferWhisper_) {
        set(speech_, {Phase::preparingApple,
                      {},
                      AppText::bilingual(u"正在准备系统语音资源…", u"Preparing the system's speech resources…")});
        AsyncResult<bool> works = co_await dependencies_.prepareApple(localeIdentifier_).result();
        if (!works.error() && works.take()) {
            markSpeechReady();
            co_return;
        }
        preferWhisper_ = true;
        set(speech_, {Phase::preparingApple,
                      {},
                      AppText::bilingual(u"正在准备备用语音…", u"Preparing the alternative speech engine…")});
    }

    if (!isInstalled) {
        set(speech_,
            {Phase::downloading, {}, AppText::bilingual(u"正在下载语音资源", u"Downloading speech resources")});
        co_await dependencies_.install(model, [this](std::optional<double> fraction) {
            set(speech_, fraction
                             ? Preparation{Phase::downloading, fraction,
                                           AppText::bilingual(u"正在下载语音资源", u"Downloading speech resources")}
                             : Preparation{Phase::verifying,
                                           {},
                                           AppText::bilingual(u"正在校验语音资源…", u"Verifying speech resources…")});
        });
    }
    set(speech_, {Phase::verifying, {}, AppText::bilingual(u"正在准备语音识别…", u"Preparing speech recognition…")});
    co_await dependencies_.prepareWhisper(localeIdentifier_);
    markSpeechReady();
}

void RuntimeResourceManager::markSpeechReady() {
    set(speech_, {Phase::ready, 1.0, AppText::bilingual(u"语音已就绪", u"Speech is ready")});
    Q_EMIT speechReady();
}

Async<> RuntimeResourceManager::preparePersona(RuntimeAsset artwork) {
    set(persona_, {Phase::checking, persona_.progress, persona_.message});
    const std::optional<QString> folder = co_await dependencies_.existing(artwork);
    if (!folder && !personaPreparationApproved_) {
        awaitPersonaConsent();
        co_return;
    }
    if (!folder) {
        set(persona_, {Phase::downloading, persona_.progress,
                       AppText::bilingual(u"正在下载苓舟形象", u"Downloading Irvessa's artwork")});
        co_await dependencies_.install(artwork, [this](std::optional<double> fraction) {
            set(persona_, fraction
                              ? Preparation{Phase::downloading, fraction,
                                            AppText::bilingual(u"正在下载苓舟形象", u"Downloading Irvessa's artwork")}
                              : Preparation{Phase::verifying,
                                            {},
                                            AppText::bilingual(u"正在校验苓舟形象…", u"Verifying Irvessa's artwork…")});
        });
    }
    markPersonaReady();
}

void RuntimeResourceManager::markPersonaReady() {
    Q_EMIT personaReady();  // first, so that whoever hears of the phase finds the pictures
    set(persona_, {Phase::ready, 1.0, AppText::bilingual(u"苓舟形象已就绪", u"Irvessa's artwork is ready")});
}

void RuntimeResourceManager::awaitPersonaConsent() {
    set(persona_,
        {Phase::awaitingConsent, persona_.progress,
         AppText::bilingual(u"苓舟是可选形象，下载约 %1 MB。",
                            u"Irvessa is an optional character. The download is about %1 MB.", {personaMegabytes()})});
}

void RuntimeResourceManager::set(Preparation& preparation, const Preparation& value) {
    if (preparation == value) return;
    preparation = value;
    Q_EMIT changed();
}
