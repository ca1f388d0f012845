#include "UI/Detail/TaskSummary.h"

#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"

namespace {

QString textFor(SessionCompleteness completeness) {
    switch (completeness) {
        case SessionCompleteness::complete:
            return AppText::bilingual(u"记录完整", u"Complete");
        case SessionCompleteness::partial:
            return AppText::bilingual(u"部分内容缺失", u"Some parts are missing");
        case SessionCompleteness::invalid:
            return AppText::bilingual(u"没有可用内容", u"Nothing usable");
    }
    Q_UNREACHABLE();
}

}  // namespace

TaskSummary TaskSummary::of(const VantleTaskRecord& task) {
    return {.id = task.id,
            .title = task.title,
            .date = AppText::dateAndTime(task.createdAt),
            .length = AppText::minutesAndSeconds(task.sessionDurationMs),
            .size = AppText::fileSize(task.byteSize),
            .completeness = textFor(task.completeness),
            .isComplete = task.completeness == SessionCompleteness::complete};
}
