#pragma once

#include "Capture/Transcription/BundledSpeechAssets.h"
#include "Capture/Transcription/FileTranscriptionEngines.h"
#include "Core/Text/AppText.h"
#include "Core/Time/Clock.h"
#include "Resources/RuntimeResourceDependencies.h"

#include <QObject>

/// Prepares what the application needs and does not bring: a speech recogniser, and the artwork of the second
/// character. It tries again until it has both, tells how far it is, and chooses the engine for finished recordings.
///
/// Without dependencies it prepares nothing. Then there is what the system brings and what the user has put in place,
/// and nobody needs to wait for more; only a speech model that can't be used is shown as `failed`. Lives as long as the
/// application, on the interface thread.
class RuntimeResourceManager final : public QObject, public FileTranscriptionEngines {
    Q_OBJECT
    Q_PROPERTY(bool managesResources READ managesResources CONSTANT)
    /// Nothing here can turn what the user says into text, and nothing that could is downloaded.
    Q_PROPERTY(bool lacksSpeech READ lacksSpeech NOTIFY changed)
    /// By its name
    Q_PROPERTY(QString speechPhase READ speechPhaseName NOTIFY changed)
    Q_PROPERTY(QString speechMessage READ speechMessage NOTIFY changed)
    Q_PROPERTY(QString personaPhase READ personaPhaseName NOTIFY changed)
    Q_PROPERTY(QString personaMessage READ personaMessage NOTIFY changed)
    /// -1 while they are unknown
    Q_PROPERTY(double speechFraction READ speechFraction NOTIFY changed)
    Q_PROPERTY(double personaFraction READ personaFraction NOTIFY changed)
    Q_PROPERTY(int speechMegabytes READ speechMegabytes CONSTANT)
    Q_PROPERTY(int personaMegabytes READ personaMegabytes CONSTANT)

  public:
    enum class Phase {
        awaitingConsent,  ///< nothing is downloaded before the user allows it
        checking,
        preparingApple,  ///< the system's own recogniser
        downloading,
        verifying,
        ready,
        failed,  ///< and will be tried again
    };

    RuntimeResourceManager(Clock& clock, BundledSpeechAssets& speechModel,
                           std::optional<RuntimeResourceDependencies> dependencies = {},
                           bool requiresPreparationConsent = false);

    bool managesResources() const { return managesResources_; }
    bool lacksSpeech() const { return lacksSpeech_; }

    Phase speechPhase() const { return speech_.phase; }
    std::optional<double> speechProgress() const { return speech_.progress; }  ///< absent while it is unknown
    const QString& speechMessage() const { return speech_.message; }
    Phase personaPhase() const { return persona_.phase; }
    std::optional<double> personaProgress() const { return persona_.progress; }
    const QString& personaMessage() const { return persona_.message; }
    QString speechPhaseName() const;
    QString personaPhaseName() const;
    double speechFraction() const { return speechProgress().value_or(-1); }
    double personaFraction() const { return personaProgress().value_or(-1); }
    static int speechMegabytes() { return static_cast<int>(SpeechModel().byteCount / 1'000'000); }
    static int personaMegabytes() { return 158; }

    /// Begins to prepare what is not ready. Does nothing while it is at it.
    void start(const QString& localeIdentifier);
    /// Begins anew at once, where a download was interrupted.
    Q_INVOKABLE void retry();
    /// Ends all preparation. Nothing of it is left when this returns.
    void stop();
    bool hasPendingWork() const { return managesResources_ && worker_.isBusy(); }

    /// The user allows the download of the artwork or that of the speech model.
    Q_INVOKABLE void approvePreparation(bool persona);
    /// Prepares speech again, for this language.
    void requestSpeechPreparation(const QString& localeIdentifier);

    /// The speech model comes before the system's recogniser, which understands less.
    Async<std::shared_ptr<TranscriptionEngine>> fileEngine(QString localeIdentifier) override;
    bool useWhisperAfterAppleFailure() override;

  Q_SIGNALS:
    /// A phase, a progress or a message.
    void changed();
    void speechReady();
    /// It can't be prepared now. That is tried again; until then this is the reason.
    void speechFailed(const QString& reason);
    /// The artwork of the second character is there, perhaps in a new version.
    void personaReady();

  private:
    struct Preparation {
        Phase phase = Phase::checking;
        std::optional<double> progress;
        QString message;

        bool operator==(const Preparation&) const = default;
    };

    void set(Preparation& preparation, const Preparation& value);
    void awaitPersonaConsent();

    Async<> checkUsersModel();
    Async<> prepareUntilReady();
    Async<> prepare();
    Async<> prepareSpeech(RuntimeAsset model);
    void markSpeechReady();
    Async<> preparePersona(RuntimeAsset artwork);
    void markPersonaReady();

    Clock& clock_;
    BundledSpeechAssets& speechModel_;
    const bool managesResources_;
    const RuntimeResourceDependencies dependencies_;  ///< empty when it manages nothing

    Preparation speech_{.message = AppText::bilingual(u"正在检查语音识别…", u"Checking speech recognition…")};
    Preparation persona_{.message = AppText::bilingual(u"等待下载", u"Waiting to download")};
    QString localeIdentifier_;
    bool lacksSpeech_ = false;
    bool preferWhisper_ = false;  ///< the system's recogniser has failed
    bool speechPreparationApproved_;
    bool personaPreparationApproved_;
    AsyncScope worker_;
};
template <>
struct RawValues<RuntimeResourceManager::Phase> {
    static constexpr std::array texts{"awaitingConsent", "checking", "preparingApple", "downloading",
                                      "verifying",       "ready",    "failed"};
};
