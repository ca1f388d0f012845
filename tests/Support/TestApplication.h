#pragma once

#include "App/AppModel.h"
#include "Core/Files/Folders.h"
#include "Core/Files/OutputFile.h"
#include "Core/Files/Paths.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Core/Uuid.h"
#include "Platform/DataFolderLock.h"
#include "Support/FakeEquipment.h"
#include "Support/FakeSpeechEngines.h"
#include "Support/InMemoryAPIKeyVault.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <QImage>

/// The whole application without windows, in a data folder of its own. The test has the screen, the microphone and the
/// keyboard in its hands; everything else is real.
class TestApplication {
  public:
    explicit TestApplication(const TemporaryFolder& home) : TestApplication(home.path()) {}
    explicit TestApplication(const QString& home) : folders(foldersIn(home)) {
        speech.outcome.segments = {{.id = QUuid::createUuid(),
                                    .startMs = 0,
                                    .endMs = 1000,
                                    .text = QStringLiteral("Open the list"),
                                    .isFinal = true}};
        settings_.set(WelcomeTour::completedVersionKey, qint64(1));
        restart();
    }

    /// As after a crash: nothing gets the chance to tidy up.
    void restart() {
        model.reset();
        model = std::make_unique<AppModel>(AppModel::Services{
            .clock = clock_,
            .folders = folders,
            .settings = settings_,
            .captureService = captureService,
            .permissionService = permissionService_,
            .transcription = transcription_,
            .runtimeResources = resources_,
            .personaAssetAvailability = [](AppPersona) { return true; },
            .recordingCountdown = []() -> Async<bool> { co_return true; },
            .keepMicrophoneAwake = []() -> Async<> { co_return; },
            .shortcutRegistrar = registrar_,
            .network = network_,
            .apiKeyVault = apiKeys,
            .manualPasteHint = {.show =
                                    [this](const QString&, const DesktopWindow&, const std::function<void()>&) {
                                        showsHint = true;
                                        return false;  // so that the application's own window tells it too
                                    },
                                .dismiss = [this] { showsHint = false; }},
        });
        model->bootstrap();
        waitUntil([this] { return model->hasResolvedInitialPresentation(); });
    }

    Settings& settings() { return settings_; }

    /// Returns when the application would quit.
    void quit(std::source_location caller = std::source_location::current()) const {
        bool isReady = false;
        const auto connection = QObject::connect(model.get(), &AppModel::readyToQuit, [&] { isReady = true; });
        model->quit();
        waitUntil([&] { return isReady; }, caller);
        QObject::disconnect(connection);
    }

    /// Nothing goes on without the user.
    bool isAtRest() const {
        const Activity::State& state = model->activity()->state();
        return !model->naming()->isBusy() && state.processing == ProcessingPhase::idle &&
               state.trash == TrashPhase::idle && !state.isSavingRevision && !state.isBackgroundWorking &&
               !state.hasActiveJobs;
    }
    void waitForRest(std::source_location caller = std::source_location::current()) const {
        waitUntil([this] { return isAtRest(); }, caller);
    }

    /// A recording with one picture, as the capture service hands it on.
    CaptureSessionResult recorded(const QUuid& id = QUuid::createUuid()) const {
        const QString session = folders.captures() + u'/' + uuidText(id);
        QDir().mkpath(session + QStringLiteral("/assets/screens/keyframes"));
        const QString picture = session + QStringLiteral("/assets/screens/keyframes/1.png");
        QImage(8, 8, QImage::Format_RGB32).save(picture);
        return {.descriptor = {.id = id,
                               .startedAt = wholeSeconds(clock_.now()),
                               .endedAt = wholeSeconds(clock_.now()) + std::chrono::seconds(3)},
                .workingDirectory = session,
                .assets = {{.id = QStringLiteral("picture-1"),
                            .kind = QStringLiteral("screen.canonical-frame"),
                            .sourcePath = picture,
                            .relativePath = QStringLiteral("assets/screens/keyframes/1.png"),
                            .mimeType = QStringLiteral("image/png"),
                            .capturedAtMs = 1000}}};
    }

    /// The same with a narration in which `speech` hears "Open the list".
    CaptureSessionResult narrated(const QUuid& id = QUuid::createUuid()) {
        CaptureSessionResult recording = recorded(id);
        const QString sound = QStringLiteral("assets/audio/original.m4a");
        recording.audioPath = recording.workingDirectory + u'/' + sound;
        Files::ensureFolder(Paths::parent(*recording.audioPath));
        Files::write(*recording.audioPath, "sound");
        recording.assets.push_back({.id = QStringLiteral("audio-original"),
                                    .kind = QStringLiteral("audio.original"),
                                    .sourcePath = *recording.audioPath,
                                    .relativePath = sound,
                                    .mimeType = QStringLiteral("audio/mp4")});
        recording.events.push_back({.id = QUuid::createUuid(),
                                    .seq = 1,
                                    .type = QStringLiteral("transcription.file.pending"),
                                    .offsetMs = 3000,
                                    .source = CaptureChannel::transcription});
        return recording;
    }

    /// The same with a step, so that the task lacks nothing.
    CaptureSessionResult demonstrated() {
        CaptureSessionResult recording = narrated();
        const SemanticAction copying{.id = QStringLiteral("copying"), .kind = QStringLiteral("copy")};
        recording.events.push_back({.id = QUuid::createUuid(),
                                    .seq = 2,
                                    .type = SemanticAction::eventType,
                                    .offsetMs = 3000,
                                    .source = CaptureChannel::interaction,
                                    .payload = copying.payload()});
        return recording;
    }

  private:
    static ApplicationFolders foldersIn(const QString& home) {
        qputenv("XDG_DATA_HOME", home.toUtf8());
        return {};
    }

    struct NoKeyboard final : GlobalShortcutRegistrar {
        std::unique_ptr<GlobalShortcutRegistration> registerShortcut(const AppShortcut&,
                                                                     std::function<void()>) override {
            return std::make_unique<GlobalShortcutRegistration>();
        }
    };

  public:
    const ApplicationFolders folders;
    FakeEquipment equipment;
    FakeSpeechEngines speech;
    InMemoryAPIKeyVault apiKeys;
    bool hasMicrophone = true;
    bool isAccessible = true;
    bool isWaylandSession = false;
    /// The sound server tells that a microphone has come or gone.
    Promise<> microphoneChange;
    bool showsHint = false;  ///< to paste into an agent

  private:
    const DataFolderLock lock_{folders.data()};
    SystemClock clock_;
    Settings settings_{folders.settingsFile()};
    CapturePermissionService permissionService_{
        clock_,
        {.screenPreflight = [this] { return !isWaylandSession; },
         .screenAccessProbe = [this]() -> Async<bool> { co_return !isWaylandSession; },
         .isWaylandSession = [this] { return isWaylandSession; },
         .microphoneProbe = [this]() -> Async<bool> { co_return hasMicrophone; },
         .microphoneChange =
             [this](bool) {
                 microphoneChange = {};
                 return microphoneChange.future();
             },
         .accessibilityProbe = [this]() -> Async<bool> { co_return isAccessible; }}};

  public:
    CaptureSessionService captureService{clock_, folders.captures(), permissionService_, equipment.maker()};

  private:
    SessionTranscription transcription_{folders.captures(), speech};
    RuntimeAssetLocations assetLocations_;
    BundledSpeechAssets speechModel_{assetLocations_, folders.speechModel()};
    RuntimeResourceManager resources_{clock_, speechModel_};
    NoKeyboard registrar_;
    LLMHTTPTransport network_{clock_};

  public:
    std::unique_ptr<AppModel> model;
};
