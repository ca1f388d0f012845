#include "Intelligence/Drafts/SemanticTaskDraftServiceError.h"

#include "Core/Text/AppText.h"

namespace {

QString suffixFor(const SemanticTaskDraftServiceError::Codes& codes) {
    QStringList texts;
    for (const auto code : codes) texts.push_back(rawValue(code));
    return texts.isEmpty() ? QString() : u'\n' + texts.join(QStringLiteral(", "));
}

QString textOf(SemanticTaskDraftServiceError::Kind kind, const SemanticTaskDraftServiceError::Codes& codes) {
    using enum SemanticTaskDraftServiceError::Kind;
    switch (kind) {
        case sourceUnavailable:
            return AppText::bilingual(u"已选择使用自己的 Key，但当前配置不完整。",
                                      u"Your own key was selected, but its configuration is incomplete.");
        case candidateRejected:
            return AppText::bilingual(u"模型返回的草稿没通过证据与安全校验，原内容没有被替换。",
                                      u"The model draft did not pass evidence and safety validation. The original "
                                      u"content was not replaced.") +
                   suffixFor(codes);
        case modelNotConfigured:
            return AppText::bilingual(
                u"还没有可用的模型配置。请到“设置 → Agent”配置自己的 API Key（接口密钥）。",
                u"No model source is available. Go to Settings → Agent to configure your own API key.");
    }
    Q_UNREACHABLE();
}

}  // namespace

SemanticTaskDraftServiceError::SemanticTaskDraftServiceError(Kind kind, Codes codes)
    : Error(textOf(kind, codes)), kind_(kind), codes_(std::move(codes)) {}

QString SemanticFailureCategory::classify(const std::exception_ptr& error) {
    using Kind = SemanticTaskDraftServiceError::Kind;
    try {
        std::rethrow_exception(error);
    } catch (const CancelledError&) {
        return QStringLiteral("paused");
    } catch (const SemanticTaskDraftServiceError& failure) {
        if (failure.kind() == Kind::candidateRejected) return QStringLiteral("semantic-safety-validation");
    } catch (...) {  // NOLINT(bugprone-empty-catch)
    }
    return QStringLiteral("processing-failure");
}
