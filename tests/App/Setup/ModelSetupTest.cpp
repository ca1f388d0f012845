#include "App/AIDataSharing/ConsentAwareLLMProviderClient.h"
#include "App/Setup/ModelSetup.h"
#include "Support/FakeClock.h"
#include "Support/HttpAnswer.h"
#include "Support/InMemoryAPIKeyVault.h"
#include "Support/RunAsync.h"
#include "Support/SecureServer.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::StartsWith;

namespace {

/// A model that answers what the test says.
struct FakeProvider final : LLMProviderClientProtocol {
    Async<LLMStructuredTextResponse> generateStructuredText(LLMResolvedModelConfiguration,
                                                            LLMStructuredTextRequest request) override {
        EXPECT_EQ(request.schemaName, u"pemble_connection_test"_s);
        co_return LLMStructuredTextResponse{.json = answer};
    }
    JSONValue answer;
};

class ModelSetupTest : public testing::Test {
  protected:
    ModelSetupTest() { restart(); }

    void restart() {
        setup.reset();
        setup = std::make_unique<ModelSetup>(ModelSetup::Services{catalog, store, vault, provider, consent, refresh});
        runPendingEvents();
    }
    std::string status() {
        setup->refreshLLMConfigurationStatus();
        runPendingEvents();
        return setup->llmConfigurationMessage().toStdString();
    }
    std::string save(const QString& modelID, const QString& key) {
        setup->saveLLMConfiguration(modelID, key);
        runPendingEvents();
        return setup->llmConfigurationMessage().toStdString();
    }
    std::string remove() {
        setup->removeLLMConfiguration();
        runPendingEvents();
        return setup->llmConfigurationMessage().toStdString();
    }
    std::string test() {
        setup->testLLMConfiguration();
        runPendingEvents();
        return setup->llmConfigurationMessage().toStdString();
    }
    std::vector<QString> keys() const {
        std::vector<QString> list;
        for (const auto& [account, key] : vault.keys) list.push_back(account.section(u'.', 0, 0) + u' ' + key);
        return list;
    }

    SecureServer server;
    const TemporaryFolder folder;
    const QString settingsPath = folder.makeFolder("Preferences") + u"/settings"_s;
    Settings settings{settingsPath};
    FakeClock clock;
    LLMHTTPTransport transport{clock};
    Notices notices;
    LLMModelCatalog catalog;
    ModelConfigurationStore store{settings};
    InMemoryAPIKeyVault vault;
    FakeProvider provider;
    AIDataSharingConsentController consent{settings, notices};
    ModelCatalogRefresh refresh{transport, settings, catalog, QUrl(server.address(u"/models.json"_s))};
    std::unique_ptr<ModelSetup> setup;
};

const QString storeKey = u"intelligence.model-configuration.v1"_s;

}  // namespace

TEST_F(ModelSetupTest, SavesAModelWithItsKey) {
    EXPECT_EQ(setup->llmConfigurationMessage(), u""_s);
    EXPECT_THAT(save(u"qwen-plus"_s, u" "_s),
                StartsWith("The model configuration was not saved: The API key is empty"));
    EXPECT_TRUE(setup->isFailureMessage());
    EXPECT_THAT(save(u"no-such-model"_s, u"a"_s), StartsWith("The model configuration was not saved: "));
    EXPECT_EQ(keys(), std::vector<QString>{});

    EXPECT_THAT(save(u"qwen-plus"_s, u"a"_s), StartsWith("千问 Plus was saved."));
    EXPECT_FALSE(setup->isFailureMessage());
    EXPECT_EQ(setup->configuredLLMModelID(), u"qwen-plus"_s);
    save(u"qwen3.8-max"_s, u"b"_s);
    EXPECT_EQ(keys(), std::vector{u"qwen b"_s}) << "models of one provider share a key";
    save(u"gpt-5.6-sol"_s, u"c"_s);
    EXPECT_EQ(keys(), std::vector{u"openAI c"_s}) << "the key that is no longer used is gone";

    restart();
    EXPECT_THAT(status(), StartsWith("GPT-5.6 Sol is configured."));
    EXPECT_TRUE(setup->canGenerateSemanticTaskDraft());
    EXPECT_THAT(remove(), StartsWith("The model selection and its Keychain credential were removed."));
    EXPECT_EQ(keys(), std::vector<QString>{});
    EXPECT_FALSE(setup->canGenerateSemanticTaskDraft());
}

TEST_F(ModelSetupTest, PutsTheOldKeyBackWhenTheChoiceCannotBeStored) {
    save(u"qwen-plus"_s, u"old"_s);
    QDir(folder.path("Preferences")).removeRecursively();
    folder.write("Preferences", "a file in the way");
    EXPECT_THAT(save(u"qwen3.8-max"_s, u"new"_s),
                StartsWith("The model configuration was not saved: The model selection"));
    EXPECT_THAT(save(u"gpt-5.6-sol"_s, u"new"_s),
                StartsWith("The model configuration was not saved: The model selection"));
    EXPECT_EQ(keys(), std::vector{u"qwen old"_s});
    EXPECT_EQ(setup->configuredLLMModelID(), u"qwen-plus"_s);
}

TEST_F(ModelSetupTest, RepairsAChoiceThatCannotBeRead) {
    settings.set(storeKey, QByteArray("{"));
    restart();
    EXPECT_THAT(status(), StartsWith("The saved model configuration could not be read."));
    EXPECT_EQ(remove(), "The model selection was removed.");
    EXPECT_EQ(settings.value<QByteArray>(storeKey), std::nullopt);
    settings.set(storeKey, QByteArray("{"));
    EXPECT_THAT(save(u"qwen-plus"_s, u"a"_s), StartsWith("千问 Plus was saved."));

    // One that this version can't use any more still tells where its key lies.
    store.save({.version = 9, .selection = {.modelID = u"m"_s, .provider = LLMProvider::qwen}});
    EXPECT_THAT(remove(), StartsWith("The model selection and its Keychain credential were removed."));
    EXPECT_EQ(keys(), std::vector<QString>{});
}

TEST_F(ModelSetupTest, SaysWhenThereIsNoKeyring) {
    vault.isAvailable = false;
    EXPECT_EQ(save(u"qwen-plus"_s, u"a"_s),
              "The model configuration was not saved: The API key could not be accessed in macOS Keychain. Check that "
              "GNOME Keyring or KDE's wallet is installed and unlocked.");
    EXPECT_EQ(settings.value<QByteArray>(storeKey), std::nullopt);

    vault.isAvailable = true;
    save(u"qwen-plus"_s, u"a"_s);
    vault.isAvailable = false;
    restart();
    EXPECT_TRUE(setup->canGenerateSemanticTaskDraft()) << "nobody asks the keyring, and the user, at the start";
    EXPECT_THAT(status(), StartsWith("千问 Plus is selected, but Keychain can't be opened."));
    EXPECT_EQ(setup->configuredLLMModelID(), u"qwen-plus"_s);
    EXPECT_FALSE(setup->canGenerateSemanticTaskDraft());
}

TEST_F(ModelSetupTest, PassesTheTestWithTheExactAnswerOnly) {
    EXPECT_THAT(test(), StartsWith("The connection test did not pass: No model source is available."));
    save(u"qwen-plus"_s, u"a"_s);
    const JSONValue::Object ok{{u"status"_s, u"ok"_s}};
    provider.answer = ok;
    EXPECT_THAT(test(), StartsWith("千问 Plus passed the connection test."));
    EXPECT_FALSE(setup->isFailureMessage());
    JSONValue::Object more = ok;
    more[u"more"_s] = true;
    for (const JSONValue& wrong :
         {JSONValue(more), JSONValue(JSONValue::Object{{u"status"_s, u"OK"_s}}), JSONValue(u"ok"_s)}) {
        provider.answer = wrong;
        EXPECT_THAT(test(), StartsWith("The connection test did not pass: The model provider returned an unreadable"));
        EXPECT_TRUE(setup->isFailureMessage());
    }
}

TEST_F(ModelSetupTest, ShowsNewModelsOnlyFromAGoodList) {
    const auto list = [](const QByteArray& models, const QByteArray& version = "1") {
        return R"({"version":)" + version + R"(,"updatedAt":"2026-12","models":[)" + models + "]}";
    };
    const auto model = [](const QByteArray& id, const QByteArray& name, const QByteArray& provider) {
        return R"({"id":")" + id + R"(","displayName":")" + name + R"(","provider":")" + provider +
               R"(","isRecommended":false})";
    };
    const auto visible = [&](const QByteArray& answer) {
        server.answer(answer);
        setup->refreshModelCatalog();
        waitUntil([&] { return !setup->isRefreshingModelCatalog(); });
        return catalog.visibleModels().size();
    };
    const std::size_t builtIn = catalog.visibleModels().size();
    const QByteArray qwen = model("qwen-plus", "New Name", "qwen");
    const std::vector<QByteArray> refused{
        httpAnswer("500 Broken", list(qwen)),
        httpAnswer("200 OK", list(qwen, "2")),
        httpAnswer("200 OK", list({})),
        httpAnswer("200 OK", list(qwen + ',' + qwen)),
        httpAnswer("200 OK", list(model("qwen-plus", "Stolen", "openAI"))),
        httpAnswer("200 OK", list(model("a b", "Name", "openAI"))),
        httpAnswer("200 OK", list(model("new", "Na\\tme", "openAI"))),
        httpAnswer("200 OK", list(model("new", QByteArray(101, 'n'), "openAI"))),
        httpAnswer("200 OK", list(model("new", "Name", "nobody"))),
        httpAnswer("200 OK", QByteArray(300'000, ' ') + list(qwen)),
    };
    for (const QByteArray& answer : refused) {
        EXPECT_EQ(visible(answer), builtIn) << answer.left(300).toStdString();
        EXPECT_EQ(setup->modelCatalogMessage(), u"Showing saved models; refresh unavailable."_s);
    }
    EXPECT_EQ(visible(httpAnswer("200 OK", list(qwen))), 1);
    EXPECT_EQ(setup->modelCatalogMessage(), u""_s);
    EXPECT_FALSE(server.requests().back().contains("secret"));

    catalog = LLMModelCatalog();
    EXPECT_EQ(visible(httpAnswer("500 Broken", {})), 1) << "the last good list is kept";
}
