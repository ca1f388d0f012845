#include "Bundle/Editing/VantleBundleRevisionError.h"

#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"

using namespace Qt::StringLiterals;

VantleBundleRevisionError VantleBundleRevisionError::invalidSupplement(const QString& path, const QString& reason) {
    return {Kind::invalidSupplement, u"Supplement "_s + path + u" is invalid: "_s + reason};
}

VantleBundleRevisionError VantleBundleRevisionError::supplementTooLarge(const QString& path, qint64 maximumBytes) {
    return {Kind::supplementTooLarge, u"Supplement "_s + path + u" exceeds the "_s + QString::number(maximumBytes) +
                                          u"-byte per-entry safety limit."_s};
}

VantleBundleRevisionError VantleBundleRevisionError::unsafeSourceAsset(const QString& detail) {
    return {Kind::unsafeSourceAsset, u"The source asset graph cannot be revised safely: "_s + detail};
}

VantleBundleRevisionError VantleBundleRevisionError::derivedBundleInvalid(const QString& detail) {
    return {Kind::derivedBundleInvalid, u"The derived bundle failed validation: "_s + detail};
}

VantleBundleRevisionError VantleBundleRevisionError::supplementWasNotRetained(const QString& id) {
    return {Kind::supplementWasNotRetained, u"The derived bundle did not retain user supplement "_s + id + u'.'};
}

VantleBundleRevisionError VantleBundleRevisionError::stagingDirectoryMustBeTemporary(const QString& path) {
    return {Kind::stagingDirectoryMustBeTemporary,
            u"Revision staging must use caller-owned temporary storage outside Task Library: "_s + path};
}

VantleBundleRevisionError VantleBundleRevisionError::sourceArchiveChanged() {
    return {Kind::sourceArchiveChanged, u"The source ZIP changed during revision. No derived bundle was committed."_s};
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
