#pragma once

#include "Security/APIKeyVault.h"

#include <functional>
#include <map>

/// A keyring for the length of a test.
class InMemoryAPIKeyVault final : public APIKeyVaultProtocol {
  public:
    Async<> storeAPIKey(QString key, LLMAPIKeyScope scope) override {
        checkAvailable();
        const auto valid = validatedAPIKey(key);
        if (!valid) throw APIKeyVaultError(APIKeyVaultError::Kind::invalidAPIKey);
        if (whileStoring) co_await whileStoring();
        keys[scope.keychainAccount()] = *valid;
        co_return;
    }
    Async<std::optional<QString>> apiKey(LLMAPIKeyScope scope) override {
        if (whileReading) co_await whileReading();
        checkAvailable();
        const auto found = keys.find(scope.keychainAccount());
        co_return found == keys.end() ? std::nullopt : std::optional(found->second);
    }
    Async<> removeAPIKey(LLMAPIKeyScope scope) override {
        checkAvailable();
        keys.erase(scope.keychainAccount());
        co_return;
    }

    std::map<QString, QString> keys;  ///< by account
    bool isAvailable = true;
    bool wasAsked = false;                  ///< for anything, so that the user may have had to open it
    std::function<Async<>()> whileStoring;  ///< such as asking for the keyring's password
    std::function<Async<>()> whileReading;

  private:
    void checkAvailable() {
        wasAsked = true;
        if (!isAvailable) throw APIKeyVaultError(APIKeyVaultError::Kind::unavailable);
    }
};
