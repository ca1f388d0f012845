#include "UI/Settings/Trash/RecoveryRow.h"

#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "UI/Settings/Trash/RecoveryTrashPresentation.h"

RecoveryRow RecoveryRow::of(const RecoveryEntrySummary& entry, Date now) {
    const bool isRecording = entry.kind == RecoveryEntryKind::discardedRecording;
    return {.id = entry.id,
            .title = entry.title,
            .symbol = isRecording ? QStringLiteral("record.circle") : QStringLiteral("doc.zipper"),
            .kind = isRecording ? AppText::bilingual(u"放弃的录制", u"Discarded recording")
                                : AppText::bilingual(u"已删工作包", u"Deleted work bundle"),
            .removed = AppText::bilingual(u"删除于 %1", u"Removed %1", {AppText::dateAndTime(entry.discardedAt)}),
            .remaining = RecoveryTrashPresentation::remainingTime(entry.expiresAt, now),
            .size = AppText::fileSize(entry.byteSize)};
}
