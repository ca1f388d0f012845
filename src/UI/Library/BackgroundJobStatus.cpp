#include "UI/Library/BackgroundJobStatus.h"

#include "Core/Text/AppText.h"

QString title(const BackgroundWorkJob& job) {
    using enum BackgroundWorkJob::Phase;
    switch (job.phase) {
        case queued:
            return AppText::bilingual(u"排队中", u"Queued");
        case waitingForResources:
            return waitsForKeyring(job) ? AppText::bilingual(u"等待你输入密码", u"Waiting for your password")
                                        : AppText::bilingual(u"等待语音资源", u"Waiting for speech resources");
        case transcribing:
            return AppText::bilingual(u"正在转写", u"Transcribing");
        case organizing:
            return AppText::bilingual(u"AI 整理中", u"Organizing with AI");
        case saving:
            return AppText::bilingual(u"正在保存", u"Saving");
        case completed:
            return AppText::bilingual(u"整理完成", u"Completed");
        case failed:
            return AppText::bilingual(u"整理失败", u"Failed");
        case paused:
            return AppText::bilingual(u"已暂停", u"Paused");
    }
    return {};
}
