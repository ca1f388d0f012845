#pragma once

#include "Core/Async/Async.h"
#include "Core/Error.h"
#include "Security/LLMAPIKeyScope.h"

#include <optional>

class APIKeyVaultError final : public Error {
  public:
    enum class Kind {
        invalidAPIKey,
        unavailable,  ///< there is no keyring, or the user does not open it
        refused,      ///< the same from who knows that the user was asked to open it, and has answered
        invalidStoredValue,
    };

    explicit APIKeyVaultError(Kind kind);

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};

/// Where the user's API keys lie: one for each provider and address, and nowhere else.
///
/// Opening the keyring may ask the user for a password, so every answer can take minutes. All throw APIKeyVaultError.
/// For the interface thread.
class APIKeyVaultProtocol {
  public:
    virtual ~APIKeyVaultProtocol() = default;

    /// Takes the place of the key that was there. White space at its ends is not kept.
    virtual Async<> storeAPIKey(QString key, LLMAPIKeyScope scope) = 0;
    virtual Async<std::optional<QString>> apiKey(LLMAPIKeyScope scope) = 0;
    /// Does nothing when there is none.
    virtual Async<> removeAPIKey(LLMAPIKeyScope scope) = 0;

    Async<bool> containsAPIKey(LLMAPIKeyScope scope);

  protected:
    /// The key as it is kept; nothing for a text that can't be one.
    static std::optional<QString> validatedAPIKey(const QString& text);
};
