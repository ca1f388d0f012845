#include "Intelligence/Requests/LLMProviderClientError.h"

#include "Core/Text/AppText.h"

using namespace Qt::StringLiterals;

namespace {

QString textOf(LLMProviderClientError::Kind kind, int statusCode) {
    using enum LLMProviderClientError::Kind;
    switch (kind) {
        case rejected:
            return u"The model provider rejected the request (HTTP %1)."_s.arg(statusCode);
        case missingAPIKey:
            return u"No API key is configured for the selected model endpoint."_s;
        case invalidRequest:
            return u"The structured model request is invalid."_s;
        case requestTooLarge:
            return u"The model request is larger than the local safety limit."_s;
        case timedOut:
            return u"The model provider did not respond before the timeout."_s;
        case transportFailure:
            return u"The model provider could not be reached."_s;
        case responseTooLarge:
            return u"The model provider response exceeded the local safety limit."_s;
        case invalidResponse:
            return u"The model provider returned an unreadable response."_s;
        case emptyResponse:
            return u"The model provider returned no structured text."_s;
        case contentFiltered:
            return AppText::bilingual(u"模型服务商因内容策略未提供整理正文。原材料已保留，这不是连接失败。",
                                      u"The model provider withheld the summary under its content policy. Materials "
                                      u"are preserved; the connection succeeded.");
        case incompleteResponse:
            return AppText::bilingual(u"模型输出未完成，无法保存为完整任务。原材料已保留，可以重试。",
                                      u"The model output was incomplete and could not be saved as a complete task. "
                                      u"Materials are preserved; retry is available.");
    }
    Q_UNREACHABLE();
}

}  // namespace

LLMProviderClientError::LLMProviderClientError(Kind kind, int statusCode)
    : Error(textOf(kind, statusCode)), kind_(kind), statusCode_(statusCode) {}
