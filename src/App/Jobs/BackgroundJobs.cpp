#include "App/Jobs/BackgroundJobs.h"

#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Async/Background.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Models/Jobs/BackgroundJobSidebarPolicy.h"

#include <algorithm>

namespace {

bool isUnread(const BackgroundWorkJob& job) {
    return job.phase == BackgroundWorkJob::Phase::completed && job.resultID &&
           job.resultVersion != job.seenResultVersion;
}

}  // namespace

BackgroundJobs::BackgroundJobs(Activity& activity, BackgroundWorkStore& store, const TaskLibraryStore& library)
    : activity_(activity), store_(store), library_(library) {
    connect(&library, &TaskLibraryStore::recordsChanged, this, &BackgroundJobs::show);
}

const BackgroundWorkJob* BackgroundJobs::find(const QUuid& id) const {
    const auto job = std::ranges::find(jobs_, id, &BackgroundWorkJob::id);
    return job == jobs_.end() ? nullptr : &*job;
}

BackgroundWorkJob BackgroundJobs::get(const QUuid& id) const {
    const BackgroundWorkJob* job = find(id);
    if (!job) throw RecoveryStoreError(RecoveryStoreError::Kind::unsafePath);
    return *job;
}

bool BackgroundJobs::isDetachedFromLibrary(const BackgroundWorkJob& job) const {
    return BackgroundJobSidebarPolicy::isDetachedFromLibrary(job, library_.taskIDs());
}

const VantleTaskRecord* BackgroundJobs::result(const BackgroundWorkJob& job) const {
    return job.resultID ? library_.find(*job.resultID) : nullptr;
}

Async<std::optional<VantleTaskRecord>> BackgroundJobs::resultInLibrary(BackgroundWorkJob job) const {
    const VantleTaskRecord* known = library_.find(job.resultID.value_or(QUuid()));
    if (!known) co_return std::nullopt;
    const VantleTaskRecord task = *known;
    const std::optional<QString> zip = library_.zipPath(task.id);
    const auto isResult = [zip, expected = job.outputSHA256](std::stop_token stop) {
        return zip && VantleFileHash::hexDigest(*zip, stop) == expected;
    };
    if (!co_await inBackground(isResult)) throw RecoveryStoreError(RecoveryStoreError::Kind::unsafePath);
    co_return task;
}

void BackgroundJobs::finish(const QUuid& id, const VantleTaskRecord& result) {
    const BackgroundWorkJob job = get(id);
    const BackgroundWorkJob::Phase end = BackgroundWorkStore::endWithResult(job);
    if (job.sourceTaskID && end == BackgroundWorkJob::Phase::completed) forgetFailures(*job.sourceTaskID);
    setBackgroundPhase(end, id, end == BackgroundWorkJob::Phase::failed ? job.errorMessage : std::nullopt, result);
}

void BackgroundJobs::forgetFailures(const QUuid& taskID) {
    std::set<QUuid> ids;
    for (const BackgroundWorkJob& job : jobs_) {
        const bool isOfTask = job.sourceTaskID == taskID || job.resultID == taskID;
        if (job.phase == BackgroundWorkJob::Phase::failed && isOfTask) ids.insert(job.id);
    }
    store_.remove(ids);
}

void BackgroundJobs::reload(const std::optional<std::set<QUuid>>& tasks) {
    showStored();  // also when nothing can be noted
    if (!tasks) return;
    ignoringErrors([&] { store_.recordCommittedResults(*tasks); });
    store_.removeUnneededFiles(*tasks);
    showStored();
}

void BackgroundJobs::removeDone(const std::set<QUuid>& tasks) {
    ignoringErrors([&] { store_.removeDone(tasks); });
    showStored();
}

void BackgroundJobs::saveBackgroundJob(const BackgroundWorkJob& job) {
    store_.put(job);
    showStored();
}

void BackgroundJobs::setBackgroundPhase(BackgroundWorkJob::Phase phase, const QUuid& id,
                                        const std::optional<QString>& error,
                                        const std::optional<VantleTaskRecord>& result) {
    BackgroundWorkJob job = get(id);
    job.phase = phase;
    job.errorMessage = error;
    if (result) {
        job.resultID = job.committedResultID = result->id;
        job.resultVersion = result->revisionNumber.value_or(1);
    }
    saveBackgroundJob(job);
}

void BackgroundJobs::remove(const QUuid& id) {
    store_.remove({id});
    showStored();
}

void BackgroundJobs::pauseUnsaved() {
    store_.pauseUnsaved(library_.taskIDs());
    showStored();
}

std::set<QUuid> BackgroundJobs::failedRecordings() const {
    std::set<QUuid> ids;
    for (const BackgroundWorkJob& job : jobs_) {
        if (job.phase == BackgroundWorkJob::Phase::failed && !job.sourceTaskID && !hasResultInLibrary(job)) {
            ids.insert(job.id);
        }
    }
    return ids;
}

void BackgroundJobs::removeFailed(std::set<QUuid> ids) {
    std::erase_if(ids, [failed = failedRecordings()](const QUuid& id) { return !failed.contains(id); });
    store_.remove(ids);
    showStored();
}

void BackgroundJobs::showStored() {
    std::vector<BackgroundWorkJob> jobs = store_.jobs();
    areKnown_ = true;
    if (jobs == jobs_) return;
    jobs_ = std::move(jobs);
    show();
}

void BackgroundJobs::show() {
    activity_.set(&Activity::State::hasActiveJobs, std::ranges::any_of(jobs_, [this](const BackgroundWorkJob& job) {
        return isActive(job.phase) && !isDetachedFromLibrary(job);
    }));
    Q_EMIT changed();
}

std::set<QUuid> BackgroundJobs::unfinishedRecordings() const {
    std::set<QUuid> ids;
    for (const BackgroundWorkJob& job : jobs_) {
        if (job.phase != BackgroundWorkJob::Phase::completed && !isDetachedFromLibrary(job)) ids.insert(job.id);
    }
    return ids;
}

std::set<QUuid> BackgroundJobs::unreadResults() const {
    std::set<QUuid> ids;
    for (const BackgroundWorkJob& job : jobs_) {
        if (isUnread(job) && hasResultInLibrary(job)) ids.insert(*job.resultID);
    }
    return ids;
}

void BackgroundJobs::markBackgroundResultDisplayed(const QUuid& taskID) {
    const auto unread = std::ranges::find_if(
        jobs_, [&](const BackgroundWorkJob& job) { return isUnread(job) && job.resultID == taskID; });
    if (unread == jobs_.end()) return;
    BackgroundWorkJob job = *unread;
    job.seenResultVersion = job.resultVersion;
    saveBackgroundJob(job);
}
