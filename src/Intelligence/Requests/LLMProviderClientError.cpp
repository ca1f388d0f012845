#include "Intelligence/Requests/LLMProviderClientError.h"

#include "Core/Text/AppText.h"

namespace {

QString textOf(LLMProviderClientError::Cause cause, int statusCode) {
    using enum LLMProviderClientError::Cause;
    switch (cause) {
        case apiKey:
            return AppText::bilingual(u"模型服务商不接受这个 API Key，请检查后重新保存（HTTP %1）。",
                                      u"The model provider does not accept the API key. Check it and save it again "
                                      u"(HTTP %1).",
                                      {statusCode});
        case credit:
            return AppText::bilingual(
                u"你在模型服务商处的余额不足，请充值后重试（HTTP %1）。",
                u"Your account with the model provider has no credit left. Add some and try again "
                u"(HTTP %1).",
                {statusCode});
        case haste:
            return AppText::bilingual(u"短时间内发给模型服务商的请求太多，请稍后再试（HTTP %1）。",
                                      u"The model provider has had too many requests. Try again later (HTTP %1).",
                                      {statusCode});
        case unknown:
            return AppText::bilingual(u"模型服务商拒绝了请求（HTTP %1）。",
                                      u"The model provider rejected the request (HTTP %1).", {statusCode});
    }
    Q_UNREACHABLE();
}

QString textOf(LLMProviderClientError::Kind kind) {
    using enum LLMProviderClientError::Kind;
    switch (kind) {
        case rejected:
            break;
        case missingAPIKey:
            return AppText::bilingual(u"所选模型没有配置 API Key。",
                                      u"No API key is configured for the selected model endpoint.");
        case invalidRequest:
            return AppText::bilingual(u"发给模型的请求不完整。", u"The structured model request is invalid.");
        case requestTooLarge:
            return AppText::bilingual(u"发给模型的内容超出本机安全上限。",
                                      u"The model request is larger than the local safety limit.");
        case timedOut:
            return AppText::bilingual(u"模型服务商没有及时应答。",
                                      u"The model provider did not respond before the timeout.");
        case transportFailure:
            return AppText::bilingual(u"无法连接模型服务商。", u"The model provider could not be reached.");
        case responseTooLarge:
            return AppText::bilingual(u"模型服务商的应答超出本机安全上限。",
                                      u"The model provider response exceeded the local safety limit.");
        case invalidResponse:
            return AppText::bilingual(u"模型服务商返回的内容无法读取。",
                                      u"The model provider returned an unreadable response.");
        case emptyResponse:
            return AppText::bilingual(u"模型服务商没有返回整理结果。",
                                      u"The model provider returned no structured text.");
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

LLMProviderClientError::LLMProviderClientError(Kind kind) : Error(textOf(kind)), kind_(kind) {}

LLMProviderClientError::LLMProviderClientError(int statusCode, Cause cause)
    : Error(textOf(cause, statusCode)), kind_(Kind::rejected), statusCode_(statusCode) {}
