#include "UI/Detail/PackagingStatus.h"

#include "Core/Text/ValueTexts.h"

using Phase = BackgroundWorkJob::Phase;

PackagingStatus PackagingStatus::of(const InitialWorkBundlePreview& recording, const BackgroundWorkJob* job,
                                    const QString& message, double progress) {
    PackagingStatus status{.id = recording.id,
                           .title = recording.title,
                           .date = AppText::day(recording.startedAt),
                           .length = AppText::minutesAndSeconds(recording.durationMs)};
    if (!job) return status;
    const bool isInHand = ::isActive(job->phase) && job->phase != Phase::queued;
    status.isActive = ::isActive(job->phase);
    status.isTranscribing = job->phase == Phase::transcribing;
    status.isFailed = job->phase == Phase::failed;
    status.canKeepMaterials = job->phase == Phase::paused;
    status.canResume = status.isFailed || status.canKeepMaterials;
    status.progress = isInHand ? progress : 0;
    status.message = isInHand ? message : job->errorMessage.value_or(QString());
    if (status.message.isEmpty()) status.message = ::title(job->phase);
    return status;
}
