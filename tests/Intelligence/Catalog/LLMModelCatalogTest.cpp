#include "Core/Json/JsonRecord.h"
#include "Intelligence/Catalog/LLMModelCatalog.h"
#include "Intelligence/Catalog/ModelConfigurationStore.h"
#include "Support/FailureText.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using enum LLMProvider;

namespace {

using Kind = LLMModelCatalogError::Kind;

std::string addressOf(const QString& text) {
    try {
        const LLMModelSelection selection{.modelID = u"m"_s, .provider = openAI, .baseURL = text};
        return LLMModelCatalog().resolve({.selection = selection}).baseURL.toEncoded().toStdString();
    } catch (const LLMModelCatalogError& error) {
        return error.kind() == Kind::invalidBaseURL ? "refused" : error.what();
    }
}

bool accepts(const QString& modelID) {
    return failureTextOf([&] { LLMModelCatalog().resolve({.selection = {.modelID = modelID, .provider = openAI}}); })
        .isEmpty();
}

}  // namespace

TEST(LLMModelCatalogTest, AcceptsSafeAddressesOnly) {
    const QString longPath = u"https://h/"_s + QString(2038, u'a');
    const std::vector<std::pair<QString, std::string>> cases{
        {u"HTTPS://API.Example.COM/v1//"_s, "https://api.example.com/v1"},
        {u"https://api.example.com:8443/"_s, "https://api.example.com:8443/"},
        {u"https://аpi.example.com/v1"_s, "https://xn--pi-6kc.example.com/v1"},
        {longPath, longPath.toStdString()},
        {longPath + u'a', "refused"},
        {u"http://api.example.com/v1"_s, "refused"},
        {u"https:///v1"_s, "refused"},
        {u"https://user@api.example.com"_s, "refused"},
        {u"https://@api.example.com"_s, "refused"},
        {u"https://api.example.com/v1?"_s, "refused"},
        {u"https://api.example.com/v1?a=b"_s, "refused"},
        {u"https://api.example.com/v1#"_s, "refused"},
        {u"api.example.com"_s, "refused"},
        {u""_s, "refused"},
    };
    for (const auto& [text, address] : cases) EXPECT_EQ(addressOf(text), address) << text.toStdString();
}

TEST(LLMModelCatalogTest, KnowsWhatAStoredChoiceStandsFor) {
    LLMModelCatalog catalog;
    const auto claude = catalog.resolve({.selection = {.modelID = u"claude-sonnet-5"_s}});
    EXPECT_EQ(claude, (LLMResolvedModelConfiguration{u"claude-sonnet-5"_s, u"Claude Sonnet 5"_s, anthropic,
                                                     QUrl(u"https://api.anthropic.com/v1"_s)}));
    const auto custom = catalog.resolve({.selection = {.modelID = u"own:tag"_s, .provider = deepSeek}});
    EXPECT_EQ(custom, (LLMResolvedModelConfiguration{u"own:tag"_s, u"own:tag"_s, deepSeek,
                                                     QUrl(u"https://api.deepseek.com"_s)}));
    EXPECT_THROW(catalog.resolve({.selection = {.modelID = u"own:tag"_s}}), LLMModelCatalogError);
    EXPECT_THROW(catalog.resolve({.version = 2, .selection = {.modelID = u"qwen-plus"_s}}), LLMModelCatalogError);

    catalog.replaceVisibleModels({{u"qwen-plus"_s, u"Stolen"_s, openAI}, {u"glm-4.7"_s, u"GLM 4.7 New"_s, zhipu}});
    EXPECT_EQ(catalog.visibleModels().size(), 2);
    EXPECT_EQ(catalog.model(u"qwen-plus"_s)->provider, qwen) << "its key stays with its provider";
    EXPECT_EQ(catalog.model(u"glm-4.7"_s)->displayName, u"GLM 4.7 New"_s);
    EXPECT_TRUE(catalog.model(u"claude-sonnet-5"_s)) << "a choice stays good";
}

TEST(LLMModelCatalogTest, TakesModelNamesOfAnyScript) {
    EXPECT_TRUE(accepts(QString(128, u'a')));
    EXPECT_TRUE(accepts(u"模型-1.0:a_b"_s));
    for (const QString& wrong : {QString(129, u'a'), QString(43, u'模'), u""_s, u"a b"_s, u"a/b"_s, u"a?b"_s}) {
        EXPECT_FALSE(accepts(wrong)) << wrong.toStdString();
    }
}

TEST(ModelConfigurationStoreTest, KeepsTheChoiceInItsStoredForm) {
    const TemporaryFolder folder;
    Settings settings(folder.path("settings"));
    ModelConfigurationStore store(settings);
    const QString key = u"intelligence.model-configuration.v1"_s;
    EXPECT_EQ(store.load(), std::nullopt);

    const LLMModelConfiguration chosen{
        .selection = {.modelID = u"m"_s, .provider = deepSeek, .baseURL = u"https://h/v1"_s}};
    store.save(chosen);
    EXPECT_EQ(
        settings.value<QByteArray>(key),
        R"({"selection":{"custom":{"baseURL":"https:\/\/h\/v1","modelID":"m","provider":"deepSeek"}},"version":1})");
    EXPECT_EQ(store.load(), chosen);

    settings.set(key,
                 QByteArray(R"({"version":2,"selection":{"catalog":{"modelID":"m","advancedBaseURL":"https://h"}}})"));
    EXPECT_EQ(store.load(), (LLMModelConfiguration{2, {.modelID = u"m"_s, .baseURL = u"https://h"_s}}));
    for (const QByteArray& damaged : {R"({"selection":{"catalog":{"modelID":"m"}}})", R"({"version":1,"selection":{}})",
                                      R"({"version":1,"selection":{"catalog":{"modelID":"m"},"custom":{}}})", "{"}) {
        settings.set(key, damaged);
        EXPECT_THROW(store.load(), ModelConfigurationStoreError) << damaged.toStdString();
    }
    settings.set(key, u"text"_s);
    EXPECT_EQ(store.load(), std::nullopt);
}
