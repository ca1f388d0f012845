#include "UI/Library/TaskRow.h"

#include "Core/Text/ValueTexts.h"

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
