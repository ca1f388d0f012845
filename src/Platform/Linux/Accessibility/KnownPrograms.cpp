#include "Platform/Linux/Accessibility/KnownPrograms.h"

#include "Platform/Linux/ProcessStatus.h"
#include "Platform/ProgramKinds.h"

#include <mutex>
#include <set>

namespace {

std::mutex mutex;
std::set<std::pair<qint32, qint64>> officesUnderKde;  ///< by process and when that began

}  // namespace

void KnownPrograms::noteOfficeUnderKde(qint32 process) {
    const qint64 startTime = ProcessStatus::startTimeOf(process);
    const std::scoped_lock lock(mutex);
    officesUnderKde.emplace(process, startTime);
}

bool ProgramKinds::bearsOneLookOnly(qint32 process) {
    const qint64 startTime = ProcessStatus::startTimeOf(process);
    const std::scoped_lock lock(mutex);
    return officesUnderKde.contains({process, startTime});
}
