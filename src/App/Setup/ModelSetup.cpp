#include "App/Setup/ModelSetup.h"

#include "Core/Text/AppText.h"
#include "Intelligence/Drafts/SemanticTaskDraftServiceError.h"
#include "Intelligence/Requests/LLMProviderClientError.h"

using namespace Qt::StringLiterals;

namespace {

LLMStructuredTextRequest connectionTest() {
    const JSONValue::Object status{{u"type"_s, u"string"_s}, {u"enum"_s, JSONValue::Array{u"ok"_s}}};
    return {
        .systemPrompt = u"Return only the requested JSON object."_s,
        .userPrompt = u"Return status ok."_s,
        .schemaName = u"pemble_connection_test"_s,
        .responseSchema = JSONValue::Object{{u"type"_s, u"object"_s},
                                            {u"properties"_s, JSONValue::Object{{u"status"_s, status}}},
                                            {u"required"_s, JSONValue::Array{u"status"_s}},
                                            {u"additionalProperties"_s, false}},
        // Some models can't help thinking first, and that counts.
        .maxOutputTokens = 2000,
        .timeoutMilliseconds = 60'000,
    };
}

}  // namespace

ModelSetup::ModelSetup(const Services& services) : services_(services) {
    // A choice is only ever stored together with its key, and asking the keyring may ask the user for a password.
    ignoringErrors([this] {
        const auto model = storedModel();
        configure(model, model.has_value());
    });
}

void ModelSetup::refreshLLMConfigurationStatus() {
    change(readStatus(), {u"已保存的模型配置无法读取，请重新选择。",
                          u"The saved model configuration could not be read. Choose the model again."});
}

void ModelSetup::saveLLMConfiguration(const QString& modelID, const QString& apiKey) {
    change(save(modelID, apiKey), {u"模型配置没有保存：%1", u"The model configuration was not saved: %1"});
}

void ModelSetup::removeLLMConfiguration() {
    change(remove(), {u"无法从 Keychain（钥匙串）移除这个 Key：%1", u"The key could not be removed from Keychain: %1"});
}

void ModelSetup::change(Async<> work, Failure failure) {
    if (isChanging_) return;
    isChanging_ = true;
    Q_EMIT changed();
    work_.start(finish(std::move(work), failure));
}

Async<> ModelSetup::finish(Async<> work, Failure failure) {
    const std::exception_ptr error = (co_await std::move(work).result()).error();
    isChanging_ = false;
    if (error) tell(AppText::bilingual(failure.chinese, failure.english, {messageOf(error)}), true);
    Q_EMIT changed();
}

std::optional<LLMResolvedModelConfiguration> ModelSetup::storedModel() const {
    const auto stored = services_.store.load();
    return stored ? std::optional(services_.catalog.resolve(*stored)) : std::nullopt;
}

Async<> ModelSetup::readStatus() {
    std::optional<LLMResolvedModelConfiguration> model;
    try {
        model = storedModel();
    } catch (const Error&) {
        configure(std::nullopt, false);
        throw;
    }
    if (!model) {
        configure(std::nullopt, false);
        tell({});
        co_return;
    }
    const QString& name = model->displayName;
    try {
        configure(model, co_await services_.vault.containsAPIKey(model->keyScope()));
    } catch (const APIKeyVaultError& error) {
        configure(model, false);
        const bool isClosed = error.kind() == APIKeyVaultError::Kind::unavailable;
        tell(isClosed
                 ? AppText::bilingual(
                       u"已选择 %1，但无法打开 Keychain（钥匙串）。请确认 GNOME Keyring 或 KDE 钱包已安装并解锁。",
                       u"%1 is selected, but Keychain can't be opened. Check that GNOME Keyring or KDE's wallet is "
                       u"installed and unlocked.",
                       {name})
                 : error.message(),
             true);
        co_return;
    }
    tell(hasKey_ ? AppText::bilingual(u"%1 已配置；Key 只保存在这台 Mac 的 Keychain（钥匙串）。",
                                      u"%1 is configured. Its key is stored only in this Mac's Keychain.", {name})
                 : AppText::bilingual(u"已选择 %1，但 Keychain（钥匙串）中没有 API Key（接口密钥）。",
                                      u"%1 is selected, but its API key is missing from Keychain.", {name}));
}

Async<> ModelSetup::save(QString modelID, QString apiKey) {
    const auto descriptor = services_.catalog.model(modelID);
    if (!descriptor) throw LLMModelCatalogError(LLMModelCatalogError::Kind::unknownCatalogModel);
    const LLMModelConfiguration configuration{.selection = {.modelID = modelID, .provider = descriptor->provider}};
    const LLMResolvedModelConfiguration model = services_.catalog.resolve(configuration);
    const LLMAPIKeyScope scope = model.keyScope();
    const auto previousScope = storedKeyScope();
    const auto replaced = co_await replacedKey(scope);
    co_await services_.vault.storeAPIKey(apiKey, scope);

    std::exception_ptr failure;
    try {
        services_.store.save(configuration);
    } catch (const ModelConfigurationStoreError&) {
        failure = std::current_exception();
    }
    if (failure) {
        co_await restoreKey(scope, replaced);
        std::rethrow_exception(failure);
    }
    // A key that stays behind does no harm.
    if (previousScope && previousScope != scope) co_await services_.vault.removeAPIKey(*previousScope).result();
    configure(model, true);
    tell(AppText::bilingual(u"%1 已保存。Key 只在这台 Mac 的 Keychain（钥匙串）中。",
                            u"%1 was saved. Its key exists only in this Mac's Keychain.", {model.displayName}));
    Q_EMIT saved();
}

/// One that can't be read is as good as none.
Async<std::optional<QString>> ModelSetup::replacedKey(LLMAPIKeyScope scope) {
    try {
        co_return co_await services_.vault.apiKey(scope);
    } catch (const APIKeyVaultError& error) {
        if (error.kind() != APIKeyVaultError::Kind::invalidStoredValue) throw;
    }
    co_return std::nullopt;
}

Async<> ModelSetup::restoreKey(LLMAPIKeyScope scope, std::optional<QString> key) {
    auto restoring = key ? services_.vault.storeAPIKey(*key, scope) : services_.vault.removeAPIKey(scope);
    if ((co_await std::move(restoring).result()).error()) {
        throw ModelConfigurationStoreError(ModelConfigurationStoreError::Kind::credentialRollbackFailed);
    }
}

Async<> ModelSetup::remove() {
    const auto scope = storedKeyScope();
    if (scope) co_await services_.vault.removeAPIKey(*scope);
    services_.store.clear();
    configure(std::nullopt, false);
    tell(scope ? AppText::bilingual(u"模型选择和对应 Keychain 密钥已移除。",
                                    u"The model selection and its Keychain credential were removed.")
               : AppText::bilingual(u"模型选择已移除。", u"The model selection was removed."));
}

/// Nothing also when the stored choice can't be read: it can still be replaced and removed.
std::optional<LLMAPIKeyScope> ModelSetup::storedKeyScope() const {
    try {
        const auto stored = services_.store.load();
        return stored ? services_.catalog.keyScope(stored->selection) : std::nullopt;
    } catch (const ModelConfigurationStoreError&) {
        return std::nullopt;
    }
}

void ModelSetup::testLLMConfiguration() {
    if (isTesting_) return;
    isTesting_ = true;
    Q_EMIT changed();
    work_.start([this]() -> Async<> {
        const std::exception_ptr error = (co_await test().result()).error();
        isTesting_ = false;
        if (error) {
            tell(AppText::bilingual(u"连接测试未通过：%1", u"The connection test did not pass: %1", {messageOf(error)}),
                 true);
        }
        Q_EMIT changed();
    });
}

Async<> ModelSetup::test() {
    services_.consent.forgetRefusals();
    const auto stored = services_.store.load();
    if (!stored) throw SemanticTaskDraftServiceError(SemanticTaskDraftServiceError::Kind::modelNotConfigured);
    const LLMResolvedModelConfiguration model = services_.catalog.resolve(*stored);
    const auto response = co_await services_.client.generateStructuredText(model, connectionTest());
    if (response.json != JSONValue(JSONValue::Object{{u"status"_s, u"ok"_s}})) {
        throw LLMProviderClientError(LLMProviderClientError::Kind::invalidResponse);
    }
    tell(AppText::bilingual(u"%1 连接测试通过。这只证明当前 Key 和接口可用，不代表任务整理质量已验收。",
                            u"%1 passed the connection test. This proves only that the current key and endpoint "
                            u"respond, not that task-draft quality is accepted.",
                            {model.displayName}));
}

void ModelSetup::refreshModelCatalog() {
    if (isRefreshingCatalog_ || !services_.catalogRefresh.hasEndpoint()) return;
    isRefreshingCatalog_ = true;
    work_.start(refreshCatalog());
}

Async<> ModelSetup::refreshCatalog() {
    services_.catalogRefresh.applyCached();
    Q_EMIT modelCatalogChanged();
    const bool isFresh = !(co_await services_.catalogRefresh.fetch().result()).error();
    isRefreshingCatalog_ = false;
    catalogMessage_ = isFresh ? QString()
                              : AppText::bilingual(u"暂时无法更新，显示已保存的模型。",
                                                   u"Showing saved models; refresh unavailable.");
    Q_EMIT modelCatalogChanged();
}

QStringList ModelSetup::providers() {
    QStringList names;
    for (std::size_t index = 0; index < RawValues<LLMProvider>::texts.size(); ++index) {
        names.push_back(displayName(static_cast<LLMProvider>(index)));
    }
    return names;
}

QVariantList ModelSetup::models() const {
    QVariantList list;
    for (const LLMModelDescriptor& model : services_.catalog.visibleModels()) {
        list.push_back(QVariantMap{
            {u"id"_s, model.id}, {u"name"_s, model.displayName}, {u"provider"_s, displayName(model.provider)}});
    }
    return list;
}

QString ModelSetup::semanticTaskDraftSourceMessage() const {
    if (!configured_ || !hasKey_) {
        return SemanticTaskDraftServiceError(SemanticTaskDraftServiceError::Kind::sourceUnavailable).message();
    }
    return AppText::bilingual(u"本次使用你的 %1 API Key（接口密钥），只发送有界文本证据。",
                              u"This draft uses your %1 API key and sends only bounded text evidence.",
                              {configured_->displayName});
}

void ModelSetup::configure(const std::optional<LLMResolvedModelConfiguration>& model, bool hasKey) {
    configured_ = model;
    hasKey_ = hasKey;
    Q_EMIT changed();
}

void ModelSetup::tell(const QString& message, bool isFailure) {
    message_ = message;
    isFailure_ = isFailure;
    Q_EMIT changed();
}
