#include "Intelligence/Catalog/LLMEndpoints.h"

namespace {

struct Endpoint {
    QStringView name;
    QStringView baseURL;
    LLMEndpointStyle style;
};

Endpoint endpointOf(LLMProvider provider) {
    using enum LLMProvider;
    using enum LLMEndpointStyle;
    switch (provider) {
        case deepSeek:
            return {u"DeepSeek", u"https://api.deepseek.com", deepSeekResponses};
        case volcengine:
            return {u"豆包 · 火山引擎", u"https://ark.cn-beijing.volces.com/api/v3", chatCompletions};
        case qwen:
            return {u"千问 · 阿里云", u"https://dashscope.aliyuncs.com/compatible-mode/v1", chatCompletions};
        case moonshot:
            return {u"Kimi · 月之暗面", u"https://api.moonshot.cn/v1", chatCompletions};
        case zhipu:
            return {u"GLM · 智谱", u"https://open.bigmodel.cn/api/paas/v4", chatCompletions};
        case openAI:
            return {u"OpenAI", u"https://api.openai.com/v1", openAIResponses};
        case anthropic:
            return {u"Anthropic", u"https://api.anthropic.com/v1", anthropicMessages};
        case gemini:
            return {u"Google Gemini", u"https://generativelanguage.googleapis.com/v1beta", geminiGenerateContent};
    }
    Q_UNREACHABLE();
}

}  // namespace

QString displayName(LLMProvider provider) { return endpointOf(provider).name.toString(); }

QUrl defaultBaseURL(LLMProvider provider) { return QUrl(endpointOf(provider).baseURL.toString()); }

LLMEndpointStyle endpointStyle(LLMProvider provider) { return endpointOf(provider).style; }
