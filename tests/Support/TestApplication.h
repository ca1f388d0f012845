#pragma once

#include "App/AppModel.h"
#include "Core/Uuid.h"
#include "Support/FakeEquipment.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <QImage>

/// The whole application without windows, in a data folder of its own. The test has the screen, the microphone and the
/// keyboard in its hands; everything else is real.
class TestApplication {
  public:
    explicit TestApplication(const TemporaryFolder& home) : home_((useHome(home), home)) { restart(); }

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
            .recordingCountdown = [](int) -> Async<bool> { co_return true; },
            .shortcutRegistrar = registrar_,
        });
        model->bootstrap();
        waitUntil([this] { return model->hasResolvedInitialPresentation(); });
    }

    /// Returns when the application would quit.
    void quit() const {
        bool isReady = false;
        const auto connection = QObject::connect(model.get(), &AppModel::readyToQuit, [&] { isReady = true; });
        model->quit();
        waitUntil([&] { return isReady; });
        QObject::disconnect(connection);
    }

    /// A recording with one picture, as the capture service hands it on.
    CaptureSessionResult recorded() const {
        const QUuid id = QUuid::createUuid();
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

  private:
    static void useHome(const TemporaryFolder& home) { qputenv("XDG_DATA_HOME", home.path().toUtf8()); }

    struct NoEngines final : FileTranscriptionEngines {
        Async<std::shared_ptr<TranscriptionEngine>> fileEngine(QString) override { co_return nullptr; }
        bool useWhisperAfterAppleFailure() override { return false; }
    };
    struct NoKeyboard final : GlobalShortcutRegistrar {
        std::unique_ptr<GlobalShortcutRegistration> registerShortcut(const AppShortcut&,
                                                                     std::function<void()>) override {
            return std::make_unique<GlobalShortcutRegistration>();
        }
    };

    const TemporaryFolder& home_;

  public:
    const ApplicationFolders folders;
    FakeEquipment equipment;

  private:
    SystemClock clock_;
    Settings settings_{folders.settingsFile()};
    CapturePermissionService permissionService_{
        clock_,
        {.screenPreflight = [] { return true; },
         .screenAccessProbe = []() -> Async<bool> { co_return true; },
         .accessibilityProbe = []() -> Async<bool> { co_return true; }}};

  public:
    CaptureSessionService captureService{clock_, folders.captures(), permissionService_, equipment.maker()};

  private:
    NoEngines engines_;
    SessionTranscription transcription_{folders.captures(), engines_};
    NoKeyboard registrar_;

  public:
    std::unique_ptr<AppModel> model;
};
