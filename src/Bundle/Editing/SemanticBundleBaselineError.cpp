#include "Bundle/Editing/SemanticBundleBaselineError.h"

#include "Core/Text/AppText.h"

namespace {

QString textOf(SemanticBundleBaselineError::Kind kind, const QString& detail) {
    using enum SemanticBundleBaselineError::Kind;
    switch (kind) {
        case verificationMismatch:
            return AppText::bilingual(u"AI 结果保存校验未通过（%1），原始内容未改变。",
                                      u"AI result save verification failed (%1); original content unchanged.",
                                      {detail});
        case unreadableTask:
            return AppText::bilingual(u"工作包缺少可安全整理的任务证据。",
                                      u"The work bundle has no readable task evidence.");
        case rejectedCandidate:
        case inconsistentCompilation:
            return AppText::bilingual(u"AI 结果未通过证据与安全校验，已保留原始工作包。",
                                      u"The AI result failed evidence and safety validation. The original work bundle "
                                      u"is preserved.");
    }
    Q_UNREACHABLE();
}

}  // namespace

SemanticBundleBaselineError::SemanticBundleBaselineError(Kind kind, const QString& detail)
    : Error(textOf(kind, detail)), kind_(kind) {}
