#include "App/AppModel.h"

#include "Core/Async/Background.h"
#include "Core/Text/AppText.h"

using Phase = BackgroundWorkJob::Phase;

AppModel::AppModel(const Services& services)
    : clock_(services.clock),
      folders_(services.folders),
      tasks_(services.clock, services.folders.taskLibrary()),
      recoveryStore_(std::make_shared<RecoveryStore>(services.folders.recoveryTrash(), services.folders.temporary())),
      taskRecovery_(tasks_, recoveryStore_),
      workStore_(services.folders.captures() + QStringLiteral("/.background-jobs")),
      permissions_(services.captureService, services.permissionService, notices_),
      recording_(clock_, activity_, notices_, permissions_, services.captureService, services.recordingCountdown,
                 [this](CaptureSessionResult soFar) { return unfinishedRecordings_.saveRunning(std::move(soFar)); }),
      shortcut_(services.settings, services.shortcutRegistrar, [this] { recording_.toggleSession(); }),
      jobs_(activity_, workStore_, tasks_),
      unfinishedRecordings_(notices_, std::make_shared<PendingTranscriptionStore>(folders_.captures()), jobs_, worker_,
                            selection_),
      processing_(clock_, folders_, activity_, jobs_, selection_, unfinishedRecordings_, services.transcription, tasks_,
                  recoveryStore_),
      worker_(activity_, notices_, jobs_,
              [this](BackgroundWorkJob job) { return processing_.processCaptureResult(std::move(job)); }),
      naming_(activity_, notices_, unfinishedRecordings_, recoveryStore_, folders_.captures(), clock_),
      library_(clock_, activity_, notices_, selection_, tasks_, taskRecovery_),
      trash_(clock_, activity_, tasks_, taskRecovery_, recoveryStore_, jobs_, naming_, folders_.captures()),
      agents_(clock_, notices_, services.settings),
      delivery_(clock_, activity_, selection_, tasks_, agents_, services.manualPasteHint, folders_.temporary()),
      termination_(activity_, notices_, recording_, naming_, processing_) {
    connect(&recording_, &RecordingFlow::completed, &naming_, &NamingFlow::handleCompletedCapture);
    connect(&naming_, &NamingFlow::rerecordRequested, &recording_, &RecordingFlow::startSession);
    const auto refreshTrash = [this] { work_.start(trash_.refreshRecoveryEntries()); };
    connect(&naming_, &NamingFlow::discarded, this, refreshTrash);
    connect(&library_, &LibraryFlow::deleting, &delivery_, &DeliveryFlow::invalidateDeliveryForLibraryRemoval);
    connect(&library_, &LibraryFlow::deleted, this, refreshTrash);
}

void AppModel::bootstrap() { work_.start(takeUpWork()); }

Async<> AppModel::takeUpWork() {
    if (const auto& failure = tasks_.loadFailure()) {
        notices_.present(failure, AppText::bilingual(u"无法读取任务库", u"Could Not Load Task Library"));
    }
    try {
        jobs_.reload(tasks_.taskIDs());
        co_await inBackground([recovery = folders_.packagingRecovery(), now = clock_.now(),
                               needed = jobs_.unfinishedRecordings()](std::stop_token) {
            PackagingArtifactCleanup::pruneExpiredRecovery(recovery, now, needed);
        });
    } catch (const std::exception&) {
        notices_.present(std::current_exception(),
                         AppText::bilingual(u"后台作业记录无法读取，材料已保留",
                                            u"Background Jobs Cannot Be Read; Materials Preserved"));
    }
    co_await inBackground([store = recoveryStore_, captures = folders_.captures()](std::stop_token) {
        ignoringErrors([&] { store->finishArchiving(captures); });
    });
    co_await unfinishedRecordings_.recoverInterrupted();
    co_await trash_.refreshRecoveryEntries();
    worker_.resumeInterruptedSaves();
    worker_.resumeResourceWaitingJobs();
    co_await unfinishedRecordings_.refreshPendingTranscriptions();
    co_await permissions_.refreshPermissions();
    shortcut_.installGlobalShortcut();
    trash_.startRecoveryMaintenance();

    hasBootstrapped_ = true;
    Q_EMIT bootstrapped();
}

void AppModel::quit() {
    if (!activity_.isTerminating()) work_.start(prepareToQuit());
}

Async<> AppModel::prepareToQuit() {
    if (co_await termination_.prepareForTermination()) {
        Q_EMIT readyToQuit();
        co_return;
    }
    worker_.startBackgroundWorker();
    co_await unfinishedRecordings_.refreshPendingTranscriptions();
}

QString AppModel::personaName() const { return localizedName(AppText::currentPersona()); }
