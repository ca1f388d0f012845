#include "Intelligence/Catalog/LLMModelCatalog.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Text/AppText.h"
#include "Core/Text/CodePoints.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Kind = LLMModelCatalogError::Kind;

QString textOf(Kind kind) {
    switch (kind) {
        case Kind::unsupportedConfigurationVersion:
            return AppText::bilingual(u"已保存的模型配置来自其他版本，无法使用。",
                                      u"The saved model configuration version is not supported.");
        case Kind::unknownCatalogModel:
            return AppText::bilingual(u"所选模型已不在内置目录中。请重新选择，或将它配置为自定义模型。",
                                      u"The selected model is no longer in the built-in catalog. Choose it again or "
                                      u"configure it as a custom model.");
        case Kind::invalidModelID:
            return AppText::bilingual(u"模型标识不正确。", u"The model identifier is invalid.");
        case Kind::invalidBaseURL:
            return AppText::bilingual(u"高级 Base URL 必须是安全的 HTTPS 地址，不能带有凭据、查询参数或片段。",
                                      u"The advanced Base URL must be a secure HTTPS address without credentials, "
                                      u"query parameters, or fragments.");
    }
    Q_UNREACHABLE();
}

bool isValidModelID(const QString& id) {
    constexpr qsizetype longestID = 128;
    constexpr std::u32string_view punctuation = U"-_.:";
    const auto isAllowed = [&](char32_t character) {
        return Text::isAlphanumeric(character) || punctuation.find(character) != punctuation.npos;
    };
    return !id.isEmpty() && id.toUtf8().size() <= longestID && std::ranges::all_of(id.toUcs4(), isAllowed);
}

/// The address as it is used and compared, in small letters and without a slash at its end.
QUrl validatedBaseURL(const QString& text) {
    constexpr qsizetype longestURL = 2048;
    const LLMModelCatalogError invalid(Kind::invalidBaseURL);
    QUrl url(text, QUrl::StrictMode);
    if (!url.isValid() || url.toEncoded().size() > longestURL) throw invalid;
    // In the text, as QUrl forgets empty ones: "https://@host"
    const bool hasCredentials = text.section(u'/', 2, 2).contains(u'@');
    if (url.scheme() != u"https" || url.host().isEmpty() || hasCredentials || url.hasQuery() || url.hasFragment()) {
        throw invalid;
    }
    QString path = url.path(QUrl::FullyEncoded);
    while (path.size() > 1 && path.endsWith(u'/')) path.chop(1);
    url.setPath(path, QUrl::TolerantMode);
    return url;
}

QUrl addressFor(const LLMModelSelection& selection, LLMProvider provider) {
    return selection.baseURL ? validatedBaseURL(*selection.baseURL) : defaultBaseURL(provider);
}

}  // namespace

void LLMModelDescriptor::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("displayName", displayName);
    json.member("provider", provider);
    json.member("isRecommended", isRecommended);
}

LLMModelCatalogError::LLMModelCatalogError(Kind kind) : Error(textOf(kind)), kind_(kind) {}

std::vector<LLMModelDescriptor> LLMModelCatalog::builtInModels() {
    using enum LLMProvider;
    return {
        {u"doubao-seed-2-0-lite-260215"_s, u"豆包 Seed 2.0 Lite"_s, volcengine},
        {u"doubao-seed-2-1-pro-260628"_s, u"豆包 Seed 2.1 Pro"_s, volcengine},
        {u"qwen-plus"_s, u"千问 Plus"_s, qwen},
        {u"qwen3.8-max"_s, u"千问 3.8 Max"_s, qwen},
        {u"kimi-k3"_s, u"Kimi K3"_s, moonshot},
        {u"kimi-k2.5"_s, u"Kimi K2.5"_s, moonshot},  // being withdrawn
        {u"glm-4.7"_s, u"GLM 4.7"_s, zhipu},
        {u"deepseek-v4-flash"_s, u"DeepSeek V4 Flash"_s, deepSeek, true},
        {u"deepseek-v4-pro"_s, u"DeepSeek V4 Pro"_s, deepSeek},
        {u"gpt-5.6-luna"_s, u"GPT-5.6 Luna"_s, openAI},
        {u"gpt-5.6-terra"_s, u"GPT-5.6 Terra"_s, openAI, true},
        {u"gpt-5.6-sol"_s, u"GPT-5.6 Sol"_s, openAI},
        {u"claude-haiku-4-5-20251001"_s, u"Claude Haiku 4.5"_s, anthropic},
        {u"claude-sonnet-5"_s, u"Claude Sonnet 5"_s, anthropic, true},
        {u"claude-opus-5"_s, u"Claude Opus 5"_s, anthropic},
        {u"gemini-3.5-flash-lite"_s, u"Gemini 3.5 Flash-Lite"_s, gemini},
        {u"gemini-3.6-flash"_s, u"Gemini 3.6 Flash"_s, gemini, true},
        {u"gemini-3.1-pro-preview"_s, u"Gemini 3.1 Pro Preview"_s, gemini},
    };
}

LLMModelCatalog::LLMModelCatalog(std::vector<LLMModelDescriptor> models) : visibleModels_(std::move(models)) {
    for (const LLMModelDescriptor& model : visibleModels_) modelsByID_.emplace(model.id, model);
}

std::optional<LLMModelDescriptor> LLMModelCatalog::model(const QString& id) const {
    const auto found = modelsByID_.find(id);
    return found == modelsByID_.end() ? std::nullopt : std::optional(found->second);
}

LLMResolvedModelConfiguration LLMModelCatalog::resolve(const LLMModelConfiguration& configuration) const {
    if (configuration.version != LLMModelConfiguration::currentVersion) {
        throw LLMModelCatalogError(Kind::unsupportedConfigurationVersion);
    }
    const LLMModelSelection& selection = configuration.selection;
    const auto known = model(selection.modelID);
    if (selection.provider) {
        if (!isValidModelID(selection.modelID)) throw LLMModelCatalogError(Kind::invalidModelID);
        const bool isInCatalog = known && known->provider == selection.provider;
        return {selection.modelID, isInCatalog ? known->displayName : selection.modelID, *selection.provider,
                addressFor(selection, *selection.provider)};
    }
    if (!known) throw LLMModelCatalogError(Kind::unknownCatalogModel);
    return {known->id, known->displayName, known->provider, addressFor(selection, known->provider)};
}

std::optional<LLMAPIKeyScope> LLMModelCatalog::keyScope(const LLMModelSelection& selection) const {
    const auto known = model(selection.modelID);
    const auto provider = selection.provider ? selection.provider
                          : known            ? std::optional(known->provider)
                                             : std::nullopt;
    if (!provider) return std::nullopt;
    try {
        return LLMAPIKeyScope{*provider, addressFor(selection, *provider)};
    } catch (const LLMModelCatalogError&) {
        return std::nullopt;
    }
}

void LLMModelCatalog::replaceVisibleModels(std::vector<LLMModelDescriptor> models) {
    for (const LLMModelDescriptor& model : models) {
        LLMModelDescriptor& known = modelsByID_.emplace(model.id, model).first->second;
        if (known.provider == model.provider) known = model;
    }
    visibleModels_ = std::move(models);
}
