#include "UI/Library/TaskRow.h"

#include "Core/Text/ValueTexts.h"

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

TaskRow TaskRow::of(const VantleTaskRecord& task) {
    return {.id = task.id,
            .title = task.title,
            .createdAt = task.createdAt,
            .durationMs = task.sessionDurationMs,
            .byteSize = task.byteSize,
            .needsName = task.titleOrigin == VantleTaskTitleOrigin::automatic};
}

QString TaskRow::details() const {
    const QStringList parts{AppText::dayAndTime(createdAt), AppText::formatDuration(durationMs),
                            AppText::fileSize(byteSize)};
    return parts.join(QStringLiteral("  ·  "));
}
