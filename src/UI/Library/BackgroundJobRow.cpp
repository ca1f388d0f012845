#include "UI/Library/BackgroundJobRow.h"

using Phase = BackgroundWorkJob::Phase;

BackgroundJobRow BackgroundJobRow::of(const BackgroundWorkJob& job, bool hasResultInLibrary) {
    return {.id = job.id,
            .title = job.title,
            .phase = ::title(job.phase),
            .errorMessage = job.errorMessage.value_or(QString()),
            .isActive = ::isActive(job.phase),
            .isFailed = job.phase == Phase::failed,
            .canResume = (job.phase == Phase::failed || job.phase == Phase::paused) && !hasResultInLibrary};
}
