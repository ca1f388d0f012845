#pragma once

#include "Core/Async/AsyncScope.h"
#include "Core/Time/Clock.h"
#include "Security/APIKeyVault.h"

#include <QObject>
#include <QUuid>

#include <map>

/// The desktop asks the user to open the keyring. Whatever needs a key from it is to be done after `answered`.
class KeyringIsClosedError final : public Error {
  public:
    KeyringIsClosedError();
};
bool isKeyringClosed(const std::exception_ptr& error) noexcept;

/// Looks for API keys on behalf of work that may hold up other work, and so can't wait until the user has opened the
/// keyring: that may take minutes, and the question may lie unseen behind other windows. For the interface thread.
class KeyringQuestion : public QObject {
    Q_OBJECT

  public:
    KeyringQuestion(Clock& clock, APIKeyVaultProtocol& vault) : clock_(clock), vault_(vault) {}

    /// Throws KeyringIsClosedError when the answer is not there in a moment, and otherwise like the vault. Who comes
    /// again after `answered`, by the same ID, is told of a refusal, or that there is no key, without another question
    /// to the user.
    Async<bool> containsAPIKey(LLMAPIKeyScope scope, QUuid asker);

    /// From a question to its answer.
    bool isAsking() const { return isAsking_; }

  Q_SIGNALS:
    /// The keyring is open, or the user has refused that, or was not there for a long time.
    void answered();

  private:
    Async<bool> ask(LLMAPIKeyScope scope);

    Clock& clock_;
    APIKeyVaultProtocol& vault_;
    bool isAsking_ = false;
    std::map<QUuid, LLMAPIKeyScope> waiting_;
    std::map<QUuid, AsyncResult<bool>> refusals_;
    AsyncScope work_;
};
