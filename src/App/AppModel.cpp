#include "App/AppModel.h"

#include "App/UpdateNotices.h"
#include "Core/Async/Background.h"
#include "Core/Text/AppText.h"
#include "Update/PackageInstaller.h"

namespace {

const QString hasTasksKey = QStringLiteral("brivanta.taskLibrary.hasTasks.v1");

}  // namespace

AppModel::AppModel(const Services& services)
    : clock_(services.clock),
      folders_(services.folders),
      runtimeResources_(services.runtimeResources),
      settings_(services.settings),
      retentionClock_(services.clock, services.settings),
      tasks_(services.clock, services.folders.taskLibrary(), services.settings.value<bool>(hasTasksKey).value_or(false),
             WrittenArchives(services.folders.writtenArchives())),
      recoveryStore_(std::make_shared<RecoveryStore>(services.folders.recoveryTrash(), services.folders.temporary())),
      taskRecovery_(tasks_, recoveryStore_),
      workStore_(services.folders.captures() + QStringLiteral("/.background-jobs")),
      permissions_(services.captureService, services.permissionService, notices_),
      persona_(services.settings, notices_, services.runtimeResources, services.personaAssetAvailability),
      launchAtLogin_(notices_),
      updateService_({.clock = services.clock,
                      .network = services.network,
                      .settings = services.settings,
                      .folder = services.folders.temporary(),
                      .installPackage = installPackage,
                      .safetyGate = [this] { return updateBlockingReason(activity_); }}),
      welcomeTour_(services.settings, permissions_, notices_, activity_),
      modelConfigurationStore_(services.settings),
      modelCatalogRefresh_(services.network, services.settings, llmModelCatalog_),
      aiDataSharingConsent_(services.settings, notices_),
      plainProviderClient_(services.apiKeyVault, services.network),
      llmProviderClient_(aiDataSharingConsent_, plainProviderClient_),
      keyring_(services.clock, services.apiKeyVault),
      drafts_(llmModelCatalog_, modelConfigurationStore_, keyring_, llmProviderClient_),
      organizer_(folders_.temporary(), workStore_.directory(), drafts_),
      languageModel_({.catalog = llmModelCatalog_,
                      .store = modelConfigurationStore_,
                      .vault = services.apiKeyVault,
                      .client = llmProviderClient_,
                      .consent = aiDataSharingConsent_,
                      .catalogRefresh = modelCatalogRefresh_}),
      recording_(
          clock_, activity_, notices_, edits_, permissions_, services.captureService, services.recordingCountdown,
          services.keepMicrophoneAwake,
          [this](CaptureSessionResult soFar) { return unfinishedRecordings_.saveRunning(std::move(soFar)); },
          [this] { return updateService_.shouldRemindBeforeSession(); },
          [folder = tasks_.folder()] { folder.tryOut(); }),
      shortcut_(services.settings, services.shortcutRegistrar,
                [this] {
                    if (activity_.isAwaitingTaskName()) return naming_.call();
                    if (!welcomeTour_.isPending()) recording_.toggleSession();
                }),
      jobs_(activity_, workStore_, tasks_),
      unfinishedRecordings_(activity_, notices_,
                            std::make_shared<PendingTranscriptionStore>(
                                RecordingPlaces(folders_.captures(), folders_.packagingRecovery())),
                            jobs_, worker_, selection_),
      processing_(retentionClock_, folders_, activity_, jobs_, selection_, unfinishedRecordings_,
                  services.transcription, organizer_, tasks_, recoveryStore_),
      organizing_({.clock = clock_,
                   .temporaryFolder = folders_.temporary(),
                   .jobFolder = workStore_.directory(),
                   .activity = activity_,
                   .notices = notices_,
                   .jobs = jobs_,
                   .worker = worker_,
                   .selection = selection_,
                   .library = tasks_,
                   .organizer = organizer_,
                   .consent = aiDataSharingConsent_}),
      worker_(clock_, activity_, notices_, jobs_, keyring_,
              [this](BackgroundWorkJob job) {
                  return job.sourceTaskID ? organizing_.processSemanticRevision(std::move(job))
                                          : processing_.processCaptureResult(std::move(job));
              }),
      naming_(activity_, notices_, unfinishedRecordings_, recoveryStore_, folders_.captures(), retentionClock_),
      library_(retentionClock_, activity_, notices_, selection_, tasks_, taskRecovery_),
      revisions_(clock_, settings_, folders_.temporary(), folders_.unsavedChanges(), activity_, notices_, selection_,
                 tasks_),
      noteTranscription_(activity_, services.transcription),
      trash_(retentionClock_, activity_, taskRecovery_, recoveryStore_, jobs_, naming_, folders_.captures()),
      agents_(clock_, notices_, services.settings),
      delivery_(clock_, activity_, selection_, tasks_, agents_, services.manualPasteHint, folders_.temporary()),
      termination_(activity_, notices_, edits_, updateService_, recording_, naming_, processing_, organizer_) {
    noteLibraryTasks();
    connect(&tasks_, &TaskLibraryStore::recordsChanged, this, &AppModel::noteLibraryTasks);
    connect(&persona_, &PersonaSetup::selectedPersonaChanged, this, &AppModel::personaChanged);
    connect(&persona_, &PersonaSetup::selectedPersonaChanged, &delivery_, &DeliveryFlow::clearMessage);
    connect(&activity_, &Activity::changed, &updateService_, &UpdateService::activityDidChange);
    connect(&updateService_, &UpdateService::changed, this, [this] {
        activity_.set(&Activity::State::isInstallingUpdate, updateService_.isUpdateInstallationPending());
    });
    connect(&termination_, &Termination::readyToQuit, this, &AppModel::readyToQuit);
    connect(&termination_, &Termination::readyToRestart, this, &AppModel::readyToRestart);
    connect(&termination_, &Termination::cancelled, this, [this] {
        worker_.startBackgroundWorker();
        work_.start(unfinishedRecordings_.refreshPendingTranscriptions());
    });
    connect(&recording_, &RecordingFlow::completed, &naming_, &NamingFlow::handleCompletedCapture);
    connect(&naming_, &NamingFlow::rerecordRequested, &recording_, &RecordingFlow::startSession);
    selection_.askBeforeLeaving([this](std::function<void()> leave) {
        return !edits_.holdBack(AppText::bilingual(u"保存或放弃改动后，再切换工作包。",
                                                   u"Save or discard your changes before switching work bundles."),
                                std::move(leave));
    });
    const auto refreshTrash = [this] { work_.start(trash_.refreshRecoveryEntries()); };
    connect(&naming_, &NamingFlow::discarded, this, refreshTrash);
    connect(&trash_, &TrashFlow::recoveryEntriesChanged, this,
            [this] { work_.start(unfinishedRecordings_.removeExpired(retentionClock_.surelyPast())); });
    connect(&library_, &LibraryFlow::deleting, &delivery_, &DeliveryFlow::invalidateDeliveryForLibraryRemoval);
    connect(&library_, &LibraryFlow::deleted, this, refreshTrash);
    connect(&delivery_, &DeliveryFlow::archiveWanted, &library_, &LibraryFlow::revealTask);
    const auto forgetChanges = [this](const std::set<QUuid>& taskIDs) {
        for (const QUuid& id : taskIDs) {
            if (!tasks_.find(id)) revisions_.unsavedChanges().forget(id);
        }
    };
    connect(&library_, &LibraryFlow::deletedForGood, this, forgetChanges);
    connect(&trash_, &TrashFlow::deletedForGood, this, forgetChanges);
    connect(&revisions_, &RevisionFlow::shownTaskRevised, &delivery_, &DeliveryFlow::announceSavedChanges);
}

void AppModel::bootstrap() { work_.start(takeUpWork()); }

Async<> AppModel::takeUpWork() {
    if (tasks_.loadFailure()) damageNotices_.tellOfLibrary(tasks_);
    try {
        if (workStore_.damagedFile()) damageNotices_.tellOfJobs();
        jobs_.reload(co_await taskRecovery_.allTasks());
        co_await unfinishedRecordings_.removeExpired(retentionClock_.surelyPast());
    } catch (const std::exception&) {
        damageNotices_.tellOfUnreadJobs(std::current_exception());
    }
    co_await inBackground([store = recoveryStore_, captures = folders_.captures()](std::stop_token) {
        ignoringErrors([&] { store->finishArchiving(captures); });
    });
    co_await attempt(unfinishedRecordings_.recoverInterrupted(),
                     AppText::bilingual(u"待完成录制读取失败", u"Cannot Read Unfinished Recordings"));
    co_await unfinishedRecordings_.refreshPendingTranscriptions();
    co_await attempt(naming_.recognizeRestored(),
                     AppText::bilingual(u"待完成录制读取失败", u"Cannot Read Unfinished Recordings"));
    co_await trash_.refreshRecoveryEntries();
    work_.start(tasks_.recognizeWritten());
    if (!tasks_.loadFailure()) {
        const auto others = [store = recoveryStore_, library = tasks_.folder()] {
            std::set<QUuid> ids = store->knownWorkBundleIDs();
            ids.merge(library.recordedTasks());
            return ids;
        };
        co_await revisions_.unsavedChanges().forgetAllBut(tasks_.taskIDs(), others, retentionClock_).result();
    }
    if (const auto& damaged = settings_.damagedFile()) work_.start(damageNotices_.tellOfSettings(*damaged));
    revisions_.saveNewNames();
    worker_.resumeInterruptedSaves();
    worker_.resumeResourceWaitingJobs();
    co_await permissions_.refreshPermissions();
    permissions_.followMicrophone();
    shortcut_.installGlobalShortcut();
    trash_.startRecoveryMaintenance();
    updateService_.startScheduledChecks();

    hasBootstrapped_ = true;
    Q_EMIT bootstrapped();
}

void AppModel::noteLibraryTasks() {
    if (!tasks_.loadFailure()) ignoringErrors([this] { settings_.set(hasTasksKey, !tasks_.records().empty()); });
}

Async<> AppModel::attempt(Async<> step, QString title) {
    const auto result = co_await std::move(step).result();
    if (const auto error = result.error()) notices_.present(error, title);
}

QString AppModel::personaName() const { return localizedName(AppText::currentPersona()); }
