#include "Bundle/Editing/VantleBundleRevisionError.h"

#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"

using namespace Qt::StringLiterals;

VantleBundleRevisionError VantleBundleRevisionError::invalidSupplement(const QString& path, const QString& reason) {
    return {Kind::invalidSupplement,
            AppText::bilingual(u"无法使用这个文件，请换一个：%1", u"Supplement %1 is invalid: %2", {path, reason})};
}

VantleBundleRevisionError VantleBundleRevisionError::supplementTooLarge(const QString& path, qint64 maximumBytes) {
    return {Kind::supplementTooLarge,
            AppText::bilingual(u"文件过大：%1，上限为 %2 字节。",
                               u"Supplement %1 exceeds the %2-byte per-entry safety limit.", {path, maximumBytes})};
}

VantleBundleRevisionError VantleBundleRevisionError::unsafeSourceAsset(const QString& detail) {
    return {Kind::unsafeSourceAsset,
            AppText::bilingual(u"原工作包的素材记录有误，无法安全地修改。",
                               u"The source asset graph cannot be revised safely: %1", {detail})};
}

VantleBundleRevisionError VantleBundleRevisionError::derivedBundleInvalid(const QString& detail) {
    return {Kind::derivedBundleInvalid, AppText::bilingual(u"新版本没有通过校验，没有保存。原工作包没有改变。",
                                                           u"The derived bundle failed validation: %1", {detail})};
}

VantleBundleRevisionError VantleBundleRevisionError::supplementWasNotRetained(const QString& id) {
    return {Kind::supplementWasNotRetained,
            AppText::bilingual(u"新版本里缺少你添加的材料，没有保存：%1",
                               u"The derived bundle did not retain user supplement %1.", {id})};
}

VantleBundleRevisionError VantleBundleRevisionError::stagingDirectoryMustBeTemporary(const QString& path) {
    return {Kind::stagingDirectoryMustBeTemporary,
            u"Revision staging must use caller-owned temporary storage outside Task Library: "_s + path};
}

VantleBundleRevisionError VantleBundleRevisionError::sourceArchiveChanged() {
    return {Kind::sourceArchiveChanged,
            AppText::bilingual(u"原工作包在保存时发生了变化，没有生成新版本。",
                               u"The source ZIP changed during revision. No derived bundle was committed.")};
}

VantleBundleRevisionError VantleBundleRevisionError::semanticEvidenceChanged(const std::vector<qint64>& pictures) {
    QStringList times;
    for (const qint64 time : pictures) times.push_back(AppText::formatDuration(time));
    if (!times.isEmpty()) {
        return {Kind::semanticEvidenceChanged,
                AppText::bilingual(u"AI 整理依据了录制到 %1 时的截图。请恢复它们，或者自己写好任务和步骤，再保存。",
                                   u"The AI summary rests on the screenshots taken at %1 of the recording. Restore "
                                   u"them, or write both the task and the steps yourself, and save again.",
                                   {times.join(AppText::bilingual(u"、", u", "))})};
    }
    return {Kind::semanticEvidenceChanged,
            AppText::bilingual(u"这些改动移除了 AI 整理所依赖的证据。请恢复相关截图后重试；原工作包没有改变。",
                               u"These changes removed evidence used by the AI summary. Restore the affected "
                               u"screenshots and retry; the original work bundle is unchanged.")};
}

VantleBundleRevisionError VantleBundleRevisionError::legacyTaskNeedsReview() {
    return {Kind::legacyTaskNeedsReview,
            AppText::bilingual(u"旧工作包的任务说明含有无法自动区分的自定义内容。请在任务正文中确认要保留的要求后保存；"
                               u"原包已保留。",
                               u"The legacy task contains custom content that cannot be separated automatically. "
                               u"Review its task text and save; the original is preserved.")};
}
