#include "App/Packaging/CaptureProcessing.h"

#include "App/Packaging/PackagingSteps.h"
#include "Capture/Transcription/TranscriptEvents.h"
#include "Core/Async/Background.h"
#include "Core/ErrorReport.h"
#include "Core/Files/Copy.h"
#include "Core/Files/FileError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Folders.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Models/Library/VantleDeliveryContextResolver.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Core/Models/Transcription/TranscriptionFailures.h"
#include "Core/Text/AppText.h"
#include "Platform/Media/AudioDuration.h"
#include "Platform/Media/SealAudioFile.h"

#include <QCoreApplication>
#include <QPointer>

#include <algorithm>

using Phase = BackgroundWorkJob::Phase;

namespace {

Async<QString> hashOf(QString path) {
    co_return co_await inBackground([path](std::stop_token) { return VantleFileHash::hexDigest(path); });
}

Async<bool> hasContent(QString path, std::optional<QString> sha256) {
    co_return co_await inBackground(
        [=](std::stop_token stop) { return Files::isFile(path) && VantleFileHash::hexDigest(path, stop) == sha256; });
}

Async<bool> canBeHeard(std::optional<QString> soundPath) {
    if (!soundPath) co_return false;
    const auto open = [path = *soundPath](std::stop_token) { audioDuration(path); };
    const auto opened = co_await inBackground(open).result();
    co_return !opened.error();
}

/// Where the bundle waits for the library, so that a later attempt needs not build it again.
QString storedBundlePath(const CaptureSessionResult& capture) {
    return capture.workingDirectory + QStringLiteral("/background-input.brivanta.zip");
}

VantleBundleBuildRequest requestFor(const CaptureSessionResult& capture, const QString& title) {
    return {.session = capture.descriptor,
            .title = title,
            .events = capture.events,
            .transcript = capture.transcript,
            .contexts = capture.contexts,
            .assets = capture.assets,
            .riskFindings = capture.riskFindings,
            .completeness = capture.completeness,
            .failureReasons = capture.failureReasons,
            .capturePolicy = capture.capturePolicy};
}

/// Whether the speech model is yet to come.
bool lacksResources(const std::exception_ptr& error) {
    if (!error) return false;
    try {
        std::rethrow_exception(error);
    } catch (const RuntimeAssetError& failure) {
        return failure.kind() == RuntimeAssetError::Kind::unavailable;
    } catch (...) {
        return false;
    }
}

}  // namespace

CaptureProcessing::CaptureProcessing(Clock& clock, const ApplicationFolders& folders, Activity& activity,
                                     BackgroundJobs& jobs, WorkbenchSelection& selection,
                                     UnfinishedRecordings& unfinishedRecordings, SessionTranscription& transcription,
                                     SemanticOrganizer& organizer, TaskLibraryStore& library,
                                     std::shared_ptr<RecoveryStore> recoveryStore)
    : clock_(clock),
      folders_(folders),
      activity_(activity),
      jobs_(jobs),
      selection_(selection),
      unfinishedRecordings_(unfinishedRecordings),
      transcription_(transcription),
      organizer_(organizer),
      library_(library),
      recoveryStore_(std::move(recoveryStore)) {}

Async<> CaptureProcessing::processCaptureResult(BackgroundWorkJob job) {
    const auto rest = qScopeGuard([this] { show(ProcessingPhase::idle, 0, {}); });
    show(ProcessingPhase::packaging, 0.2, AppText::packaging());
    const auto cleanup = std::make_shared<PackagingArtifactCleanup>(
        PackagingArtifactCleanup::Folders{folders_.captures(), folders_.taskLibrary(), folders_.packagingRecovery()},
        job.id, clock_.now());
    co_await inBackground([cleanup](std::stop_token) { cleanup->returnPreservedFiles(); });
    AsyncResult<void> result = co_await makeTask(std::move(job), cleanup).result();
    if (result.error() && !isCancellation(result.error()) && !isKeyringClosed(result.error())) {
        // There it waits for another attempt, and not for ever.
        co_await inBackground([cleanup](std::stop_token) { cleanup->preserveRawEvidence(); });
    }
    result.take();
}

Async<> CaptureProcessing::makeTask(BackgroundWorkJob job, Cleanup cleanup) {
    if (const auto task = co_await jobs_.resultInLibrary(job)) {
        co_await handOver(job, *task, library_.zipPath(task->id).value_or(QString()), cleanup);
        co_return;
    }
    CaptureSessionResult capture = (co_await unfinishedRecordings_.load(job.id)).capture;
    // One that never got there or is damaged took the transcript with it, which must be made again, too.
    if (!co_await hasContent(storedBundlePath(capture), job.inputSHA256)) job.inputArtifact.reset();

    if (!co_await sealNarration(job, capture)) co_return;
    if (!co_await transcribe(job, capture)) co_return;
    refuseWhenTerminating();
    auto closePreview = qScopeGuard([this, id = job.id] { selection_.closePackagingPreview(id); });
    jobs_.setBackgroundPhase(Phase::saving, job.id);
    show(ProcessingPhase::packaging, 0.45, AppText::packaging());

    const VantleBundleResult bundle = co_await workBundle(job, capture, cleanup);
    refuseWhenTerminating();
    auto organizing = co_await organize(job, bundle).result();
    if (isKeyringClosed(organizing.error())) closePreview.dismiss();  // it tells what is waited for
    const OrganizedBundle organized = organizing.take();
    refuseWhenTerminating();
    show(ProcessingPhase::packaging, 0.9, AppText::packaging());
    auto saved = co_await saveInLibrary(job.id, capture, organized).result();
    if (const auto error = saved.error()) {
        const auto preserve = [cleanup, zip = bundle.zipPath](std::stop_token) {
            const PackagingBuiltZIPRecovery built = cleanup->preserveBuiltZIPReliably(zip);
            const std::optional<QString> evidence = cleanup->preserveRawEvidence();
            return built.kind == PackagingBuiltZIPRecovery::Kind::durable ? built.path : evidence;
        };
        throw RecoverablePackagingFailure(error, co_await inBackground(preserve));
    }
    co_await handOver(job, saved.take(), bundle.zipPath, cleanup);
}

Async<bool> CaptureProcessing::sealNarration(BackgroundWorkJob job, CaptureSessionResult capture) {
    if (!capture.audioPath || job.inputArtifact) co_return true;
    const auto seal = [path = *capture.audioPath](std::stop_token stop) { sealAudioFile(path, std::move(stop)); };
    const auto sealed = co_await inBackground(seal).result();
    const auto error = sealed.error();
    if (error && isCancellation(error)) std::rethrow_exception(error);
    // A narration that is missing or damaged is for the transcription to report.
    if (!error || !lacksRoom(error)) co_return true;
    pause(job.id, messageAbout(job.title, error));
    co_return false;
}

Async<bool> CaptureProcessing::transcribe(BackgroundWorkJob job, CaptureSessionResult& capture) {
    const bool isTranscribed =
        !SessionTranscription::hasDeferredTranscription(capture) && !SessionTranscription::hasLostNarration(capture);
    if (isTranscribed || job.inputArtifact) co_return true;
    if (job.keepPartialTranscription) {
        capture = co_await withTranscriptSoFar(std::move(capture));
        co_return true;
    }
    refuseWhenTerminating();
    jobs_.setBackgroundPhase(Phase::transcribing, job.id);
    show(ProcessingPhase::transcribing, 0, AppText::bilingual(u"正在整理录音…", u"Transcribing the recording…"));
    auto result =
        co_await transcriptionWork_.run(transcription_.transcribeSealedBackgroundSession(capture, progressReport()))
            .result();
    const std::exception_ptr error = result.error();
    if (lacksResources(error)) {
        jobs_.setBackgroundPhase(Phase::waitingForResources, job.id);
        co_return false;
    }
    if (!error) capture = result.take();
    const bool isWhole =
        !error && transcription_.transcriptionCheckpointStatus(capture) != FileTranscriptionCheckpointStatus::partial;
    if (isWhole) co_return true;
    if (error) logError(error);
    co_await saveTranscriptSoFar(capture, job.title);
    pause(job.id, TranscriptionFailures::reasonForPause(error));
    co_return false;
}

/// For who doesn't want to wait for the rest.
Async<CaptureSessionResult> CaptureProcessing::withTranscriptSoFar(CaptureSessionResult capture) {
    if (!co_await canBeHeard(capture.audioPath)) {
        addTranscriptionFailure(capture, TranscriptionFailures::lostNarration());
        co_return capture;
    }
    auto heard = co_await transcription_.recoverTranscriptionProgress(capture).result();
    if (!heard.error()) capture = heard.take();
    const bool isToldWhy = std::ranges::any_of(capture.failureReasons, TranscriptionFailures::isOne);
    if (SessionTranscription::hasDeferredTranscription(capture) && !isToldWhy) {
        addTranscriptionFailure(capture, QStringLiteral("The task was made without waiting for the transcript."));
    }
    co_return capture;
}

/// What is transcribed belongs to the recording from now on, whether the user retries or goes on with it. But a whole
/// transcript is that of a poorer engine, and would keep the better one from going on.
Async<> CaptureProcessing::saveTranscriptSoFar(CaptureSessionResult capture, QString title) {
    auto recovered = co_await transcription_.recoverTranscriptionProgress(capture).result();
    if (recovered.error()) co_return;
    const CaptureSessionResult soFar = recovered.take();
    if (!SessionTranscription::hasDeferredTranscription(soFar)) co_return;
    // On a full disk it stays in the checkpoint, from which the next attempt goes on.
    co_await unfinishedRecordings_.save(soFar, title).result();
}

std::function<void(const FileTranscriptionProgress&)> CaptureProcessing::progressReport() {
    return [self = QPointer(this)](const FileTranscriptionProgress& done) {
        const auto showIt = [self, done] {
            if (!self || self->activity_.state().processing != ProcessingPhase::transcribing) return;
            self->show(
                ProcessingPhase::transcribing,
                double(done.completedChunks) / double(std::max<qint64>(1, done.totalChunks)),
                AppText::bilingual(u"正在整理录音，已完成 %1 / %2 段", u"Transcribing audio: %1 / %2 chunks complete",
                                   {done.completedChunks, done.totalChunks}));
        };
        QMetaObject::invokeMethod(QCoreApplication::instance(), showIt);
    };
}

/// A job that only rests must not count as failed because that could not be stored: the worker then notes it once more.
void CaptureProcessing::pause(const QUuid& jobID, const QString& reason) {
    const auto noted = AsyncResult<void>::of([&] { jobs_.setBackgroundPhase(Phase::paused, jobID, reason); });
    if (noted.error()) throw CancelledError();
}

Async<VantleBundleResult> CaptureProcessing::workBundle(BackgroundWorkJob job, const CaptureSessionResult& capture,
                                                        Cleanup cleanup) {
    const QString stored = storedBundlePath(capture);
    if (job.inputArtifact) {
        VantleBundleResult bundle = *job.inputArtifact;
        bundle.zipPath = stored;  // the data folder may have moved since then
        co_return bundle;
    }
    // A ZIP is stored after its job: this one belongs to a job that no longer exists.
    co_await inBackground([stored](std::stop_token) { Files::remove(stored); });
    const VantleBundleResult built =
        co_await PackagingSteps::build(clock_, folders_.temporary(), requestFor(capture, job.title), cleanup);
    auto bundle = co_await storeBundle(built, stored, job.id).result();
    co_await inBackground([cleanup, built](std::stop_token) { cleanup->discardLateBuild(built); });
    co_return bundle.take();
}

Async<VantleBundleResult> CaptureProcessing::storeBundle(VantleBundleResult bundle, QString path, QUuid jobID) {
    co_await PackagingSteps::inspectSavedBundle(folders_.temporary(), bundle.zipPath, bundle.bundleID);
    const QString built = std::exchange(bundle.zipPath, path);
    const QString sha256 = co_await hashOf(built);
    BackgroundWorkJob job = jobs_.get(jobID);
    job.inputArtifact = bundle;
    job.inputSHA256 = sha256;
    jobs_.saveBackgroundJob(job);
    co_await inBackground([built, path](std::stop_token stop) { Files::copy(built, path, stop); });
    co_return bundle;
}

Async<OrganizedBundle> CaptureProcessing::organize(BackgroundWorkJob job, VantleBundleResult bundle) {
    if (job.titleOrigin != VantleTaskTitleOrigin::userProvided || !organizer_.hasModel()) {
        co_return {.bundle = std::move(bundle)};
    }
    jobs_.setBackgroundPhase(Phase::organizing, job.id);
    show(ProcessingPhase::packaging, 0.7,
         AppText::bilingual(u"AI 正在整理任务与步骤…", u"AI is organizing the task and steps…"));
    co_return co_await organizer_.tryToOrganize(std::move(bundle), job.id);
}

Async<VantleTaskRecord> CaptureProcessing::saveInLibrary(QUuid jobID, const CaptureSessionResult& capture,
                                                         OrganizedBundle organized) {
    const QString sha256 = co_await hashOf(organized.bundle.zipPath);
    BackgroundWorkJob job = jobs_.get(jobID);
    job.phase = Phase::saving;
    job.resultID = organized.bundle.bundleID;
    job.resultVersion = 1;
    job.outputSHA256 = sha256;
    job.errorCategory = organized.errorCategory;
    job.errorMessage = organized.errorMessage;
    jobs_.saveBackgroundJob(job);

    co_await library_.recoveryTransactionEnd();
    const auto deliveryContext = VantleDeliveryContextResolver::resolve(capture.events, capture.contexts);
    co_return co_await library_.saveBuiltBundle(organized.bundle, job.title, job.titleOrigin, deliveryContext);
}

/// The task exists, and nothing that fails from here on takes it back. Its job is completed last: when the application
/// ends before that, the next start comes back here, and nothing of the recording is left behind.
Async<> CaptureProcessing::handOver(BackgroundWorkJob job, VantleTaskRecord task, QString temporaryZIP,
                                    Cleanup cleanup) {
    if (const std::optional<QString> libraryZIP = library_.zipPath(task.id)) {
        co_await removeRecording(job, task.id, temporaryZIP, *libraryZIP, cleanup);
    }
    const bool isWatched = selection_.isShowingPackagingPreview(job.id);
    jobs_.finish(job.id, task);
    if (!isWatched || activity_.state().recording != RecordingPhase::idle) co_return;
    selection_.selectOnly(task.id);
    Q_EMIT completed(task.id);
}

Async<> CaptureProcessing::removeRecording(BackgroundWorkJob job, QUuid taskID, QString temporaryZIP,
                                           QString libraryZIP, Cleanup cleanup) {
    co_await unfinishedRecordings_.finish(job.id);
    const auto remove = [=, store = recoveryStore_](std::stop_token stop) {
        if (job.recoveryEntryID) {
            ignoringErrors(
                [&] { store->consumeRestoredCapture(*job.recoveryEntryID, libraryZIP, taskID, StopCheck(stop)); });
        }
        cleanup->finishLibraryOwnership(temporaryZIP, libraryZIP);
    };
    co_await inBackground(remove);
}

void CaptureProcessing::refuseWhenTerminating() const {
    if (activity_.isTerminating()) throw CancelledError();
}

void CaptureProcessing::show(ProcessingPhase phase, double progress, const QString& message) {
    activity_.set(&Activity::State::processing, phase);
    progress_ = progress;
    message_ = message;
    Q_EMIT progressChanged();
}
