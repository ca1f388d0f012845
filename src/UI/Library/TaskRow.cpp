#include "UI/Library/TaskRow.h"

#include "Core/Text/AppText.h"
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
            .version = task.revisionNumber.value_or(1),
            .needsName = task.titleOrigin == VantleTaskTitleOrigin::automatic};
}

QString TaskRow::details() const {
    QStringList parts{AppText::dayAndTime(createdAt), AppText::formatDuration(durationMs), AppText::fileSize(byteSize)};
    if (version > 1) parts.prepend(AppText::bilingual(u"第 %1 版", u"Version %1", {version}));
    return parts.join(QStringLiteral("  ·  "));
}
