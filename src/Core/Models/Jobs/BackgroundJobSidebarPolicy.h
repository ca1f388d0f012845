#pragma once

#include "Core/Models/Jobs/BackgroundWorkJob.h"

#include <map>
#include <set>

/// Which background jobs the task list shows, and where. `existingTaskIDs` are the tasks now in the library.
namespace BackgroundJobSidebarPolicy {

/// True when the task that the job made or organises has left the library: the job is neither shown nor resumed.
bool isDetachedFromLibrary(const BackgroundWorkJob& job, const std::set<QUuid>& existingTaskIDs);

/// The job shown with each task: the last in the list that belongs to it. Points into `jobs`.
std::map<QUuid, const BackgroundWorkJob*> latestJobs(const std::vector<BackgroundWorkJob>& jobs,
                                                     const std::set<QUuid>& existingTaskIDs);

/// The jobs with a row of their own, in list order.
std::vector<BackgroundWorkJob> standaloneJobs(const std::vector<BackgroundWorkJob>& jobs,
                                              const std::set<QUuid>& existingTaskIDs);

}  // namespace BackgroundJobSidebarPolicy
