#include "App/Jobs/BackgroundWorker.h"

#include "Core/Async/NextSignal.h"
#include "Core/ErrorReport.h"
#include "Core/Files/FileError.h"
#include "Core/Text/AppText.h"
#include "Intelligence/Drafts/SemanticTaskDraftServiceError.h"

using Phase = BackgroundWorkJob::Phase;

BackgroundWorker::BackgroundWorker(Clock& clock, Activity& activity, Notices& notices, BackgroundJobs& jobs,
                                   KeyringQuestion& keyring, Processing process)
    : clock_(clock),
      activity_(activity),
      notices_(notices),
      jobs_(jobs),
      keyring_(keyring),
      process_(std::move(process)) {
    connect(&keyring, &KeyringQuestion::answered, this, [this] { resumeWaiting(waitsForKeyring); });
}

void BackgroundWorker::startBackgroundWorker() {
    if (isWorking_) return;
    isWorking_ = true;
    work_.start(work());
}

void BackgroundWorker::resumeBackgroundJob(const QUuid& id) {
    const BackgroundWorkJob* job = jobs_.find(id);
    if (!job || !isResumable(*job)) return;
    if (!job->canExplicitlyRestartTimedOutRevision()) return queue(*job);
    // The request was made, and nobody knows what became of it: the next one is another job.
    auto next = BackgroundWorkJob::toOrganize(job->sourceTaskID.value_or(QUuid()), job->title, clock_.now());
    next.retryCount = job->retryCount;
    queue(std::move(next));
}

void BackgroundWorker::resumeBackgroundJobKeepingMaterials(const QUuid& id) {
    const BackgroundWorkJob* known = jobs_.find(id);
    if (!known || known->phase == Phase::failed || !isResumable(*known)) return;
    BackgroundWorkJob job = *known;
    job.keepPartialTranscription = true;
    queue(std::move(job));
}

void BackgroundWorker::resumeInterruptedSaves() {
    const std::vector<BackgroundWorkJob> jobs = jobs_.all();
    for (const BackgroundWorkJob& job : jobs) {
        if (job.phase == Phase::paused && jobs_.hasResultInLibrary(job)) queue(job);
    }
}

void BackgroundWorker::resumeResourceWaitingJobs() {
    resumeWaiting([](const BackgroundWorkJob& job) { return job.phase == Phase::waitingForResources; });
}

void BackgroundWorker::resumeWaiting(bool (*isWanted)(const BackgroundWorkJob&)) {
    const std::vector<BackgroundWorkJob> jobs = jobs_.all();
    for (BackgroundWorkJob job : jobs) {
        if (!isWanted(job) || jobs_.isDetachedFromLibrary(job)) continue;
        job.errorCategory.reset();
        job.errorMessage.reset();
        queue(std::move(job));
    }
}

void BackgroundWorker::noteResourceFailure(const QString& reason) {
    const QString message =
        AppText::bilingual(u"语音资源暂时无法准备：%1", u"Speech can't be prepared now: %1", {reason});
    const std::vector<BackgroundWorkJob> jobs = jobs_.all();
    for (const BackgroundWorkJob& job : jobs) {
        if (job.phase != Phase::waitingForResources || waitsForKeyring(job) || job.errorMessage == message) continue;
        ignoringErrors([&] { jobs_.setBackgroundPhase(job.phase, job.id, message); });
    }
}

bool BackgroundWorker::isResumable(const BackgroundWorkJob& job) const {
    return (job.phase == Phase::failed || job.phase == Phase::paused || waitsInVain(job)) &&
           !activity_.isTerminating() && activity_.state().trash != TrashPhase::changing &&
           !jobs_.isDetachedFromLibrary(job) && !jobs_.hasResultInLibrary(job);
}

void BackgroundWorker::queue(BackgroundWorkJob job) {
    job.phase = Phase::queued;
    ++job.retryCount;
    try {
        jobs_.saveBackgroundJob(job);
    } catch (const std::exception&) {
        notices_.present(std::current_exception(),
                         AppText::bilingual(u"后台作业恢复失败", u"Could Not Resume the Background Job"));
        return;
    }
    startBackgroundWorker();
}

Async<> BackgroundWorker::work() {
    const auto rest = qScopeGuard([this] {
        isWorking_ = false;
        activity_.set(&Activity::State::isBackgroundWorking, false);
    });
    while (nextJob()) {
        if (activity_.state().trash != TrashPhase::idle || activity_.state().isSavingRevision) {
            co_await nextSignal(activity_, &Activity::changed);
            continue;
        }
        const BackgroundWorkJob job = *nextJob();
        activity_.set(&Activity::State::isBackgroundWorking, true);
        const auto result = co_await process_(job).result();
        activity_.set(&Activity::State::isBackgroundWorking, false);
        try {
            noteEnd(job.id, result.error());
        } catch (const std::exception&) {
            notices_.present(std::current_exception(),
                             AppText::bilingual(u"后台作业保存失败", u"Could Not Save the Background Job"));
            jobs_.pauseUnsaved();  // the other jobs would fare no better, and must not hold up the library
            co_return;
        }
    }
}

const BackgroundWorkJob* BackgroundWorker::nextJob() const {
    if (activity_.isTerminating()) return nullptr;
    const auto job = std::ranges::find_if(jobs_.all(), [this](const BackgroundWorkJob& candidate) {
        return candidate.phase == Phase::queued && !jobs_.isDetachedFromLibrary(candidate);
    });
    return job == jobs_.all().end() ? nullptr : &*job;
}

void BackgroundWorker::noteEnd(const QUuid& id, const std::exception_ptr& error) {
    const BackgroundWorkJob* known = jobs_.find(id);
    if (!known) return;
    BackgroundWorkJob job = *known;
    const VantleTaskRecord* task = jobs_.result(job);
    if (error && lacksRoom(error) && task) {
        jobs_.finish(id, VantleTaskRecord(*task));  // only that could not be noted
        return;
    }
    if (isKeyringClosed(error)) {
        job.waitForKeyring(messageOf(error));
        jobs_.saveBackgroundJob(job);
        if (!keyring_.isAsking()) resumeWaiting(waitsForKeyring);  // the answer has come meanwhile
        return;
    }
    if (error && !isCancellation(error)) {
        job.phase = Phase::failed;
        job.errorCategory = SemanticFailureCategory::classify(error);
        job.errorMessage = messageAbout(job.title, error);
    } else if (error || isActive(job.phase)) {
        job.phase = Phase::paused;
        job.errorCategory = QStringLiteral("paused");
        job.errorMessage = AppText::bilingual(u"作业中断，原材料已保留，请继续整理。",
                                              u"Interrupted; original materials preserved. Resume to continue.");
    } else {
        return;
    }
    jobs_.saveBackgroundJob(job);
}
