#include "App/AppModel.h"
#include "App/Setup/PreferredSpeechLocale.h"
#include "Capture/Session/SystemEquipment.h"
#include "Core/Async/Background.h"
#include "Core/ErrorReport.h"
#include "Core/Files/FileError.h"
#include "Core/Text/AppText.h"
#include "Platform/DataFolderLock.h"
#include "Platform/DesktopLoss.h"
#include "Platform/HiddenMemory.h"
#include "Platform/LoginItem.h"
#include "Platform/Microphone.h"
#include "Platform/PreferredLanguages.h"
#include "Platform/QuitRequests.h"
#include "Platform/SessionLock.h"
#include "Platform/SingleInstance.h"
#include "Platform/SystemWords.h"
#include "Resources/RuntimeResourceManager.h"
#include "Security/KeychainAPIKeyVault.h"
#include "Style/ScreenReader.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"
#include "UI/Countdown/RecordingCountdown.h"
#include "UI/PasteHint/ManualPasteHintWindowController.h"
#include "UI/Shell/StatusItem.h"
#include "UI/SpokenApplication.h"
#include "UI/Windows.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QLibraryInfo>
#include <QMessageBox>
#include <QProcess>
#include <QSessionManager>
#include <QThread>
#include <QTimer>
#include <QTranslator>

#include <malloc.h>

namespace {

/// The exit code by which `run` asks for another start.
constexpr int restartCode = 1000;

/// For what prevents the start: nobody reads the error output of a program on the desktop.
void showFailure(const QString& message) {
    qCritical("%s", qUtf8Printable(message));
    QMessageBox::critical(nullptr, AppText::bilingual(u"无法启动岚序", u"Pemble Could Not Start"), message);
}

/// Qt's own dialogs speak English by themselves.
void translateDialogs() {
    auto* texts = new QTranslator(qApp);
    if (AppText::usesChinese() &&
        texts->load(QStringLiteral("qtbase_zh_CN"), QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(texts);
}

/// Nothing when the application runs already, and has shown itself.
std::optional<DataFolderLock> lockUnlessRunning(const QString& dataFolder) {
    // Whoever has the folder may only just have started, or be about to end: then it answers soon, or makes room.
    const QDeadlineTimer patience(std::chrono::seconds(10));
    while (true) {
        try {
            return DataFolderLock(dataFolder);
        } catch (const DataFolderInUseError&) {
            if (SingleInstance::activateRunning()) return std::nullopt;
            if (patience.hasExpired()) throw;
        }
        QThread::msleep(50);
    }
}

/// Returns soon, or the desktop would not wait. What is not done by then, the next start does.
void prepareForEndOfDesktop(AppModel& model) {
    QEventLoop waiting;
    QTimer::singleShot(std::chrono::seconds(5), &waiting, &QEventLoop::quit);
    const auto keep = [&]() -> Async<> {
        const auto kept = co_await model.keepRecording().result();
        if (kept.error()) logError(kept.error());
        QMetaObject::invokeMethod(&waiting, &QEventLoop::quit, Qt::QueuedConnection);
    };
    AsyncScope work;
    work.start(keep());
    waiting.exec();
}

/// Builds the services in their order and shows the windows until the user quits.
int run() {
    AppText::readFrom({.preferredLanguages = preferredLanguages, .systemWords = SystemWords::replacedIn});
    translateDialogs();
    const ApplicationFolders folders;
    const std::optional<DataFolderLock> lock = lockUnlessRunning(folders.data());
    if (!lock) return 0;
    const SingleInstance instance;  // whoever starts the application meanwhile is answered once there are windows
    Settings settings(folders.settingsFile());
    AppText::speakAs(PersonaSetup::stored(settings));

    const SessionLock sessionLock;
    SystemClock clock;
    RuntimeAssetLocations assetLocations;
    BundledSpeechAssets speechModel(assetLocations, folders.speechModel());
    CapturePermissionService permissionService(
        clock, {.bundledSpeechModelReadinessProbe = [&] { return speechModel.isReady(); }});
    CaptureSessionService captureService(
        clock, folders.captures(), permissionService,
        [&](const SessionHandlers& handlers) { return makeSystemEquipment(clock, handlers); });
    LLMHTTPTransport network(clock);
    RuntimeAssetStore assetStore(clock, network, folders.runtimeAssets(), assetLocations);
    RuntimeResourceManager resources(clock, speechModel, RuntimeResourceDependencies::live(assetStore, speechModel));
    SessionTranscription transcription(folders.captures(), resources);
    QQmlEngine interface;  // each one would load the types of all windows again
    RecordingCountdown countdown(interface, clock);
    SystemGlobalShortcutRegistrar shortcutRegistrar;
    KeychainAPIKeyVault apiKeyVault;
    ManualPasteHintWindowController pasteHint(interface);
    QObject::connect(&resources, &RuntimeResourceManager::personaReady, [&] {
        if (const auto folder = assetLocations.folder(QStringLiteral("irvessa")))
            OrvelCharacterArtworkStore::shared().addPlainPictures(*folder);
    });
    AppModel model({
        .clock = clock,
        .folders = folders,
        .settings = settings,
        .captureService = captureService,
        .permissionService = permissionService,
        .transcription = transcription,
        .runtimeResources = resources,
        .personaAssetAvailability =
            [](AppPersona persona) { return OrvelCharacterArtworkStore::shared().isComplete(persona); },
        .recordingCountdown = [&] { return countdown.run(); },
        .keepMicrophoneAwake = [] { return inBackground(Microphone::keepAwake); },
        .shortcutRegistrar = shortcutRegistrar,
        .network = network,
        .apiKeyVault = apiKeyVault,
        .manualPasteHint = {.show = std::bind_front(&ManualPasteHintWindowController::show, &pasteHint),
                            .dismiss = [&] { pasteHint.dismiss(); }},
    });

    model.notices()->tellUnawaitedFailures();
    Windows windows(interface, model);
    QObject::connect(&countdown, &RecordingCountdown::completed, &model, [&] { windows.makeWay(); });
    const QuitRequests quitRequests;
    QObject::connect(&instance, &SingleInstance::activated, &model, [&] { windows.openTaskLibrary(); });
    QObject::connect(&quitRequests, &QuitRequests::requested, &model, &AppModel::quitWithDesktop);
    QObject::connect(qApp, &QGuiApplication::commitDataRequest, &model, [&](QSessionManager& session) {
        // At first, other programs may still ask about unsaved work, and the user go on with it.
        session.isPhase2() ? prepareForEndOfDesktop(model) : session.requestPhase2();
    });
    QObject::connect(qApp, &QGuiApplication::saveStateRequest, &model, [](QSessionManager& session) {
        // Some desktops start again what ran at the end. Two starts at login would open the window.
        session.setRestartHint(LoginItem::isEnabled() ? QSessionManager::RestartNever
                                                      : QSessionManager::RestartIfRunning);
    });
    QObject::connect(&resources, &RuntimeResourceManager::speechReady, model.worker(),
                     &BackgroundWorker::resumeResourceWaitingJobs);
    QObject::connect(&resources, &RuntimeResourceManager::speechFailed, model.worker(),
                     &BackgroundWorker::noteResourceFailure);
    QObject::connect(&model, &AppModel::readyToQuit, qApp, [] { QCoreApplication::exit(); });
    QObject::connect(&model, &AppModel::readyToRestart, qApp, [] { QCoreApplication::exit(restartCode); });
    model.bootstrap();
    resources.start(preferredSpeechLocale());
    if (qApp->isSessionRestored()) {
        windows.openWithSession();
    } else if (!LoginItem::hasStartedApplication() || !windows.canBeReopened()) {
        windows.openTaskLibrary();
    }
    std::optional<StatusItem> statusItem;
    constexpr std::chrono::milliseconds untilTheWindowIsThere(300);  // nobody looks at the panel before
    QTimer::singleShot(untilTheWindowIsThere, &model, [&] { statusItem.emplace(model, windows); });
    const int exitCode = QApplication::exec();
    ScreenReader::endSpeech();
    return exitCode;
}

}  // namespace

int main(int argc, char** argv) {
    // With a heap for each thread, every recording would leave some memory that nobody else may use.
    mallopt(M_ARENA_MAX, 2);
    // The other one that Qt can play sound with needs more packages for recordings.
    qputenv("QT_MEDIA_BACKEND", "ffmpeg");
    // By this the desktop knows whose windows they are.
    QCoreApplication::setApplicationName(QStringLiteral("app.brivanta.mac"));
    QGuiApplication::setDesktopFileName(QCoreApplication::applicationName());
    nameApplicationForScreenReaders();
    LoginItem::awaitDesktop({argv, std::size_t(argc)});
    // On some desktops their own toolkit comes along for colours and file dialogs. It would tell screen readers of a
    // second program with this name, and the agents that are started from here must not inherit the variable.
    constexpr const char* isSilent = "NO_AT_BRIDGE";
    const bool wasSilent = qEnvironmentVariableIsSet(isSilent);
    qputenv(isSilent, "1");
    const QApplication application(argc, argv);
    if (!wasSilent) qunsetenv(isSilent);
    QGuiApplication::setQuitOnLastWindowClosed(false);
    endQuietlyWithDesktop();
    hideMemory();

    int exitCode = 1;
    try {
        exitCode = run();
    } catch (const FileError& error) {
        showFailure(error.messageAbout(error.path()));  // the user has to find it
    } catch (const Error& error) {
        showFailure(error.message());
    }
    if (exitCode == restartCode) {
        // Only now is the data free for another process.
        exitCode = QProcess::startDetached(QCoreApplication::applicationFilePath(), {}) ? 0 : 1;
    }
    return endBackgroundWork(exitCode);
}
