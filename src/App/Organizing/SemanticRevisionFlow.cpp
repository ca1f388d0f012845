#include "App/Organizing/SemanticRevisionFlow.h"

#include "App/Library/VantleTaskRevisionSaveError.h"
#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Bundle/Editing/VantleBundleRevisionWriter.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Library/TaskLibraryError.h"
#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Core/Async/Background.h"
#include "Core/Files/Copy.h"
#include "Core/Files/Folders.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Text/AppText.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <ranges>

using Phase = BackgroundWorkJob::Phase;

namespace {

Async<QString> hashOf(QString path) {
    co_return co_await inBackground([path](std::stop_token stop) { return VantleFileHash::hexDigest(path, stop); });
}

/// An answer that was rejected is not worth another look, so the next request begins anew.
bool canGoOn(const BackgroundWorkJob& job) {
    return isActive(job.phase) || job.phase == Phase::paused || waitsForKeyring(job) ||
           (job.phase == Phase::failed && job.errorCategory != u"semantic-safety-validation");
}

bool lacksWords(const std::exception_ptr& error) {
    try {
        if (error) std::rethrow_exception(error);
    } catch (const RecordingTaskOrganizer::Failure& failure) {
        return failure.lacksWords();
    } catch (...) {  // NOLINT(bugprone-empty-catch)
    }
    return false;
}

QString cannotOrganize() { return AppText::bilingual(u"无法开始 AI 整理", u"Could Not Start Organizing"); }

}  // namespace

SemanticRevisionFlow::SemanticRevisionFlow(Services services) : services_(std::move(services)) {
    connect(&services_.jobs, &BackgroundJobs::changed, this, &SemanticRevisionFlow::changed);
    connect(&services_.selection, &WorkbenchSelection::changed, this, &SemanticRevisionFlow::changed);
    connect(&services_.activity, &Activity::changed, this, &SemanticRevisionFlow::changed);
}

void SemanticRevisionFlow::organizeTaskWithAI(const QUuid& taskID) {
    try {
        const VantleTaskRecord* task = services_.library.find(taskID);
        if (!task) throw TaskLibraryError::taskNotFound(taskID);
        if (!services_.activity.canMutateTaskLibraryStructure()) {
            throw VantleTaskRevisionSaveError::libraryMutationBusy();
        }
        const auto& jobs = services_.jobs.all();
        const auto earlier = std::ranges::find_if(jobs.rbegin(), jobs.rend(), [&](const BackgroundWorkJob& job) {
            return job.sourceTaskID == taskID && !services_.jobs.hasResultInLibrary(job) && canGoOn(job);
        });
        BackgroundWorkJob job = earlier != jobs.rend()
                                    ? *earlier
                                    : BackgroundWorkJob::toOrganize(taskID, task->title, services_.clock.now());
        job.phase = Phase::queued;
        services_.jobs.saveBackgroundJob(job);
    } catch (const Error&) {
        services_.notices.present(std::current_exception(), cannotOrganize());
        return;
    }
    services_.worker.startBackgroundWorker();
}

Async<> SemanticRevisionFlow::processSemanticRevision(BackgroundWorkJob job) {
    if (const auto finished = co_await services_.jobs.resultInLibrary(job)) {
        services_.jobs.finish(job.id, *finished);
        co_return;
    }
    const QUuid taskID = job.sourceTaskID.value_or(QUuid());
    const VantleTaskRecord* task = services_.library.find(taskID);
    const std::optional<QString> sourceZIP = services_.library.zipPath(taskID);
    if (!task || !sourceZIP) throw TaskLibraryError::taskNotFound(taskID);

    VantleBundleRevisionResult revision = co_await derivedInput(job, task->title, *sourceZIP);
    if (services_.activity.isTerminating()) throw CancelledError();
    services_.jobs.setBackgroundPhase(Phase::organizing, job.id);
    // The user asked for this job, and may have refused another one while it waited for its turn.
    services_.consent.forgetRefusals();
    auto organizing =
        co_await services_.organizer.organize(revision.zipPath, job.requestOriginJobID.value_or(job.id)).result();
    if (lacksWords(organizing.error())) {
        // It would fail each time: the user gets the reason, not a job to go on with.
        services_.jobs.remove(job.id);
        services_.notices.present(organizing.error(), cannotOrganize());
        co_return;
    }
    const OrganizedBundle organized = organizing.take();
    if (co_await hashOf(*sourceZIP) != revision.sourceArchiveSHA256) {
        throw VantleBundleInspectionError::archiveChanged();
    }
    revision.zipPath = organized.bundle.zipPath;
    revision.byteSize = organized.bundle.byteSize;
    const VantleTaskRecord result = co_await saveInLibrary(job.id, taskID, revision);
    services_.jobs.finish(job.id, result);
    const bool isUndisturbed =
        !services_.activity.isEditing() && services_.activity.state().recording == RecordingPhase::idle;
    if (isUndisturbed && services_.selection.shownTaskID() == taskID) services_.selection.selectOnly(result.id);
}

Async<VantleBundleRevisionResult> SemanticRevisionFlow::derivedInput(BackgroundWorkJob job, QString title,
                                                                     QString sourceZIP) {
    const QString path = services_.jobFolder + u'/' + uuidText(job.id) + QStringLiteral("-input.zip");
    if (auto input = job.derivedInput) {
        input->zipPath = path;  // the data folder may have moved since then
        const auto isGood = [=, expected = job.inputSHA256, source = input->sourceArchiveSHA256](std::stop_token stop) {
            return Files::isFile(path) && VantleFileHash::hexDigest(path, stop) == expected &&
                   VantleFileHash::hexDigest(sourceZIP, stop) == source;
        };
        if (co_await inBackground(isGood)) co_return *input;
    }
    const auto staging = std::make_shared<const ScratchFolder>(
        services_.temporaryFolder + QStringLiteral("/Brivanta-AI-Revision-") + uuidText(QUuid::createUuid()));
    const bool isOwn = services_.library.hasWritten(job.sourceTaskID.value_or(QUuid()), co_await hashOf(sourceZIP));
    const auto derive = [=, &clock = services_.clock, temporary = services_.temporaryFolder](std::stop_token stop) {
        VantleBundleDraft draft(
            std::make_shared<VantleBundleInspection>(VantleBundleInspector(temporary).inspect(sourceZIP, stop)));
        draft.setTitle(title);
        draft.leaveOutUserTexts();
        if (!isOwn) draft.tellAnew();
        return VantleBundleRevisionWriter(clock, temporary).write(draft, staging->path(), stop);
    };
    VantleBundleRevisionResult input = co_await inBackground(derive);
    const QString derived = std::exchange(input.zipPath, path);
    job.derivedInput = input;
    job.inputSHA256 = co_await hashOf(derived);
    // The job comes first: after an interruption it misses the file and makes it again.
    services_.jobs.saveBackgroundJob(job);
    co_await inBackground([=](std::stop_token stop) {
        Files::remove(path);
        Files::copy(derived, path, stop);
    });
    co_return input;
}

Async<VantleTaskRecord> SemanticRevisionFlow::saveInLibrary(QUuid jobID, QUuid taskID,
                                                            VantleBundleRevisionResult revision) {
    const QString sha256 = co_await hashOf(revision.zipPath);
    BackgroundWorkJob job = services_.jobs.get(jobID);
    job.phase = Phase::saving;
    job.resultID = revision.bundleID;
    job.outputSHA256 = sha256;
    services_.jobs.saveBackgroundJob(job);
    co_await services_.library.recoveryTransactionEnd();
    co_return co_await services_.library.saveDerivedBundle(revision, taskID, std::nullopt);
}

bool SemanticRevisionFlow::canOrganize() const {
    return services_.selection.isShowingTask() && services_.activity.canMutateTaskLibraryStructure();
}

const BackgroundWorkJob* SemanticRevisionFlow::lastJob(const JobFilter& isWanted) const {
    const QUuid taskID = services_.selection.shownTaskID();
    const auto& jobs = services_.jobs.all();
    const auto job = std::ranges::find_if(
        jobs.rbegin(), jobs.rend(), [&](const BackgroundWorkJob& candidate) { return isWanted(candidate, taskID); });
    return taskID.isNull() || job == jobs.rend() ? nullptr : &*job;
}

bool SemanticRevisionFlow::isOrganizing() const {
    return lastJob([](const BackgroundWorkJob& job, const QUuid& taskID) {
        return job.sourceTaskID == taskID && isActive(job.phase);
    });
}

QString SemanticRevisionFlow::failure() const {
    const BackgroundWorkJob* job = lastJob([](const BackgroundWorkJob& candidate, const QUuid& taskID) {
        return candidate.sourceTaskID == taskID || candidate.resultID == taskID;
    });
    return job && !isActive(job->phase) ? job->errorMessage.value_or(QString()) : QString();
}

QUuid SemanticRevisionFlow::newAIResult() const {
    const std::set<QUuid> unread = services_.jobs.unreadResults();
    const BackgroundWorkJob* job = lastJob([&](const BackgroundWorkJob& candidate, const QUuid& taskID) {
        return candidate.sourceTaskID == taskID && services_.jobs.hasResultInLibrary(candidate) &&
               unread.contains(candidate.resultID.value_or(QUuid()));
    });
    return job ? job->resultID.value_or(QUuid()) : QUuid();
}
