#include "UI/Library/TaskRow.h"

#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "UI/Library/BackgroundJobStatus.h"

using Phase = BackgroundWorkJob::Phase;

namespace {

/// Stands between the forms of a text of which a label shows the first one that has room.
constexpr QChar shorter(u'\u009c');

}  // namespace

BackgroundJobRow BackgroundJobRow::of(const BackgroundWorkJob& job, bool hasResultInLibrary) {
    return {.id = job.id,
            .title = job.title,
            .phase = ::title(job),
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

void TaskRow::showNewName(const QString& name) {
    title = name;
    hasNewName = true;
    needsName = false;
}

QString TaskRow::details() const { return detailsToFit().section(shorter, 0, 0); }

QString TaskRow::detailsToFit() const {
    if (hasNewName) return AppText::bilingual(u"新名称尚未保存", u"New name not saved yet");
    const QString version = AppText::versionAndTime(this->version, createdAt);
    const QString length = version + QStringLiteral(" · ") + AppText::formatDuration(durationMs);
    return length + QStringLiteral(" · ") + AppText::fileSize(byteSize) + shorter + length + shorter + version;
}
