#pragma once

#include "App/AIDataSharing/ConsentAwareLLMProviderClient.h"
#include "App/DamageNotices.h"
#include "App/Delivery/DeliveryFlow.h"
#include "App/EditsFirst.h"
#include "App/Library/LibraryFlow.h"
#include "App/Library/NoteTranscription.h"
#include "App/Library/RevisionFlow.h"
#include "App/Library/TrashFlow.h"
#include "App/Organizing/SemanticRevisionFlow.h"
#include "App/RetentionClock.h"
#include "App/Setup/GlobalShortcutSetup.h"
#include "App/Setup/LaunchAtLogin.h"
#include "App/Setup/ModelSetup.h"
#include "App/Setup/PersonaSetup.h"
#include "App/Setup/WelcomeTour.h"
#include "App/Termination.h"
#include "Update/UpdateService.h"

/// The application without its windows: the one object that they are given.
///
/// It joins the flows. Each flow is an object of its own with its state and what the user can do; none of them knows
/// this class. Lives as long as the process, on the interface thread.
class AppModel final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The windows are given the one there is.")
    Q_PROPERTY(QString personaName READ personaName NOTIFY personaChanged)
    Q_PROPERTY(bool hasResolvedInitialPresentation READ hasResolvedInitialPresentation NOTIFY bootstrapped)
    Q_PROPERTY(Activity* activity READ activity CONSTANT)
    Q_PROPERTY(Notices* notices READ notices CONSTANT)
    Q_PROPERTY(PermissionSetup* permissions READ permissions CONSTANT)
    Q_PROPERTY(PersonaSetup* persona READ persona CONSTANT)
    Q_PROPERTY(RuntimeResourceManager* runtimeResources READ runtimeResources CONSTANT)
    Q_PROPERTY(WelcomeTour* welcomeTour READ welcomeTour CONSTANT)
    Q_PROPERTY(GlobalShortcutSetup* shortcut READ shortcut CONSTANT)
    Q_PROPERTY(LaunchAtLogin* launchAtLogin READ launchAtLogin CONSTANT)
    Q_PROPERTY(UpdateService* updateService READ updateService CONSTANT)
    Q_PROPERTY(ModelSetup* languageModel READ languageModel CONSTANT)
    Q_PROPERTY(AIDataSharingConsentController* aiDataSharingConsent READ aiDataSharingConsent CONSTANT)
    Q_PROPERTY(RecordingFlow* recording READ recording CONSTANT)
    Q_PROPERTY(NamingFlow* naming READ naming CONSTANT)
    Q_PROPERTY(UnfinishedRecordings* unfinishedRecordings READ unfinishedRecordings CONSTANT)
    Q_PROPERTY(CaptureProcessing* processing READ processing CONSTANT)
    Q_PROPERTY(BackgroundWorker* worker READ worker CONSTANT)
    Q_PROPERTY(WorkbenchSelection* selection READ selection CONSTANT)
    Q_PROPERTY(LibraryFlow* library READ library CONSTANT)
    Q_PROPERTY(RevisionFlow* revisions READ revisions CONSTANT)
    Q_PROPERTY(SemanticRevisionFlow* organizing READ organizing CONSTANT)
    Q_PROPERTY(TrashFlow* trash READ trash CONSTANT)
    Q_PROPERTY(InstalledAgents* agents READ agents CONSTANT)
    Q_PROPERTY(DeliveryFlow* delivery READ delivery CONSTANT)

  public:
    /// What exists before the application and outlives it.
    struct Services {
        Clock& clock;
        const ApplicationFolders& folders;
        Settings& settings;
        CaptureSessionService& captureService;
        CapturePermissionService& permissionService;
        SessionTranscription& transcription;
        RuntimeResourceManager& runtimeResources;
        PersonaSetup::AssetAvailability personaAssetAvailability;
        RecordingCountdownClient recordingCountdown;
        MicrophoneWaking keepMicrophoneAwake;
        GlobalShortcutRegistrar& shortcutRegistrar;
        LLMHTTPTransport& network;
        APIKeyVaultProtocol& apiKeyVault;
        AgentManualPasteHintClient manualPasteHint;
    };
    explicit AppModel(const Services& services);

    /// Reads what the last start has left and takes up its work. Called once, when the windows can be shown.
    void bootstrap();
    bool hasResolvedInitialPresentation() const { return hasBootstrapped_; }

    /// Quits once nothing can be lost any more; emits `readyToQuit` or tells the user why not.
    Q_INVOKABLE void quit() { termination_.quit(); }
    /// The same when the desktop ends: nobody is asked about changes on a page, which are on the disk.
    void quitWithDesktop() { termination_.quitWithDesktop(); }
    /// What comes before that, as long as the end may still be called off.
    Async<> keepRecording() { return termination_.keepRecording(); }

    QString personaName() const;

    Clock& clock() { return clock_; }
    Settings& settings() { return settings_; }
    const ApplicationFolders& folders() const { return folders_; }
    const TaskLibraryStore& tasks() const { return tasks_; }
    NoteTranscription& noteTranscription() { return noteTranscription_; }
    Activity* activity() { return &activity_; }
    Notices* notices() { return &notices_; }
    PermissionSetup* permissions() { return &permissions_; }
    PersonaSetup* persona() { return &persona_; }
    RuntimeResourceManager* runtimeResources() { return &runtimeResources_; }
    WelcomeTour* welcomeTour() { return &welcomeTour_; }
    GlobalShortcutSetup* shortcut() { return &shortcut_; }
    LaunchAtLogin* launchAtLogin() { return &launchAtLogin_; }
    UpdateService* updateService() { return &updateService_; }
    ModelSetup* languageModel() { return &languageModel_; }
    AIDataSharingConsentController* aiDataSharingConsent() { return &aiDataSharingConsent_; }
    RecordingFlow* recording() { return &recording_; }
    NamingFlow* naming() { return &naming_; }
    UnfinishedRecordings* unfinishedRecordings() { return &unfinishedRecordings_; }
    CaptureProcessing* processing() { return &processing_; }
    BackgroundJobs* jobs() { return &jobs_; }
    BackgroundWorker* worker() { return &worker_; }
    WorkbenchSelection* selection() { return &selection_; }
    LibraryFlow* library() { return &library_; }
    RevisionFlow* revisions() { return &revisions_; }
    SemanticRevisionFlow* organizing() { return &organizing_; }
    TrashFlow* trash() { return &trash_; }
    InstalledAgents* agents() { return &agents_; }
    DeliveryFlow* delivery() { return &delivery_; }

  Q_SIGNALS:
    /// All texts name another character now.
    void personaChanged();
    void bootstrapped();
    void readyToQuit();
    /// Instead of that, when another version is to begin at once.
    void readyToRestart();

  private:
    Async<> takeUpWork();
    void noteLibraryTasks();
    /// Tells the user when a step of the start fails; the others go on.
    Async<> attempt(Async<> step, QString title);

    Clock& clock_;
    const ApplicationFolders& folders_;
    RuntimeResourceManager& runtimeResources_;
    Settings& settings_;

    RetentionClock retentionClock_;
    TaskLibraryStore tasks_;
    std::shared_ptr<RecoveryStore> recoveryStore_;
    TaskLibraryRecovery taskRecovery_;
    BackgroundWorkStore workStore_;

    Activity activity_;
    Notices notices_;
    DamageNotices damageNotices_{notices_};
    EditsFirst edits_{activity_, notices_};
    WorkbenchSelection selection_;
    PermissionSetup permissions_;
    PersonaSetup persona_;
    LaunchAtLogin launchAtLogin_;
    UpdateService updateService_;
    WelcomeTour welcomeTour_;
    LLMModelCatalog llmModelCatalog_;
    ModelConfigurationStore modelConfigurationStore_;
    ModelCatalogRefresh modelCatalogRefresh_;
    AIDataSharingConsentController aiDataSharingConsent_;
    LLMProviderClient plainProviderClient_;
    ConsentAwareLLMProviderClient llmProviderClient_;
    KeyringQuestion keyring_;
    BYOKSemanticTaskDraftService drafts_;
    SemanticOrganizer organizer_;
    ModelSetup languageModel_;
    RecordingFlow recording_;
    GlobalShortcutSetup shortcut_;
    BackgroundJobs jobs_;
    UnfinishedRecordings unfinishedRecordings_;
    CaptureProcessing processing_;
    SemanticRevisionFlow organizing_;
    BackgroundWorker worker_;  // after those who do the jobs, so that its work ends before them
    NamingFlow naming_;
    LibraryFlow library_;
    RevisionFlow revisions_;
    NoteTranscription noteTranscription_;
    TrashFlow trash_;
    InstalledAgents agents_;
    DeliveryFlow delivery_;
    Termination termination_;

    bool hasBootstrapped_ = false;
    AsyncScope work_;
};
