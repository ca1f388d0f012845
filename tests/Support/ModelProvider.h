#pragma once

#include "Core/Json/JsonText.h"
#include "Intelligence/Catalog/LLMModelCatalog.h"
#include "Intelligence/Catalog/ModelConfigurationStore.h"
#include "Security/APIKeyVault.h"
#include "Support/HttpAnswer.h"
#include "Support/RunAsync.h"
#include "Support/SecureServer.h"

/// A provider of language models on this computer, which says what the test wants.
class ModelProvider : public SecureServer {
  public:
    /// The user has chosen a model here and given a key for it.
    void choose(Settings& settings, APIKeyVaultProtocol& keyring) const {
        const LLMModelConfiguration chosen{.selection = {.modelID = QStringLiteral("some-model"),
                                                         .provider = LLMProvider::qwen,
                                                         .baseURL = address(QStringLiteral("/v1"))}};
        ModelConfigurationStore(settings).save(chosen);
        runAsync(keyring.storeAPIKey(QStringLiteral("sk-secret"), LLMModelCatalog().resolve(chosen).keyScope()));
    }

    /// The next recording is organised with this objective. Its only step cites `evidence`.
    void organize(const QString& objective, const QString& evidence = QStringLiteral("E1")) {
        const QString summary = QStringLiteral(
            R"({"schemaVersion":"recording-summary.v1","objective":{"text":"%1","evidenceRefs":["E1"]},"inputs":[],)"
            R"("workflow":[{"label":"Open","instruction":"Open it.","evidenceRefs":["%2"]}],)"
            R"("completionCriteria":[{"text":"It is open.","evidenceRefs":["E1"]}],"unknowns":[]})");
        const QJsonObject message{{QStringLiteral("content"), summary.arg(objective, evidence)}};
        const QJsonObject choice{{QStringLiteral("message"), message},
                                 {QStringLiteral("finish_reason"), QStringLiteral("stop")}};
        answer(httpAnswer("200 OK", writeJson(QJsonObject{{QStringLiteral("choices"), QJsonArray{choice}}})));
    }
};
