#pragma once

#include "Security/APIKeyVault.h"

/// Keeps the keys in the desktop's keyring (the Secret Service, or KDE's wallet). Without one it can't keep any: they
/// are never written anywhere else.
class KeychainAPIKeyVault final : public APIKeyVaultProtocol {
  public:
    explicit KeychainAPIKeyVault(QString service = QStringLiteral("app.brivanta.mac.llm-api-keys"))
        : service_(std::move(service)) {}

    Async<> storeAPIKey(QString key, LLMAPIKeyScope scope) override;
    Async<std::optional<QString>> apiKey(LLMAPIKeyScope scope) override;
    Async<> removeAPIKey(LLMAPIKeyScope scope) override;

  private:
    static QString checked(const QString& stored);

    const QString service_;
};
