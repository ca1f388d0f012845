#include "Core/Models/Jobs/BackgroundJobSidebarPolicy.h"

#include <algorithm>

namespace {

bool contains(const std::set<QUuid>& taskIDs, const std::optional<QUuid>& id) { return id && taskIDs.contains(*id); }

/// A result in the library goes before the task that the job started from.
std::optional<QUuid> owningTask(const BackgroundWorkJob& job, const std::set<QUuid>& existingTaskIDs) {
    if (contains(existingTaskIDs, job.resultID)) return job.resultID;
    if (BackgroundJobSidebarPolicy::isDetachedFromLibrary(job, existingTaskIDs)) return std::nullopt;
    return job.sourceTaskID;
}

}  // namespace

bool BackgroundJobSidebarPolicy::isDetachedFromLibrary(const BackgroundWorkJob& job,
                                                       const std::set<QUuid>& existingTaskIDs) {
    if (contains(existingTaskIDs, job.resultID)) return false;
    const bool hadResult = job.committedResultID || (job.phase == BackgroundWorkJob::Phase::completed && job.resultID);
    return hadResult || (job.sourceTaskID && !existingTaskIDs.contains(*job.sourceTaskID));
}

std::map<QUuid, const BackgroundWorkJob*> BackgroundJobSidebarPolicy::latestJobs(
    const std::vector<BackgroundWorkJob>& jobs, const std::set<QUuid>& existingTaskIDs) {
    std::map<QUuid, const BackgroundWorkJob*> latest;
    for (const BackgroundWorkJob& job : jobs) {
        if (const auto taskID = owningTask(job, existingTaskIDs)) latest[*taskID] = &job;
    }
    return latest;
}

std::vector<BackgroundWorkJob> BackgroundJobSidebarPolicy::standaloneJobs(const std::vector<BackgroundWorkJob>& jobs,
                                                                          const std::set<QUuid>& existingTaskIDs) {
    std::vector<BackgroundWorkJob> standalone;
    std::ranges::copy_if(jobs, std::back_inserter(standalone), [&](const BackgroundWorkJob& job) {
        return !isDetachedFromLibrary(job, existingTaskIDs) && !owningTask(job, existingTaskIDs);
    });
    return standalone;
}
