#pragma once

#include "Core/Models/LLMProvider.h"

#include <QUrl>

/// What an API key is good for: one provider at one address.
struct LLMAPIKeyScope {
    LLMProvider provider{};
    QUrl baseURL;

    /// The name under which the keyring has the key. It tells the provider but not the address.
    QString keychainAccount() const;

    bool operator==(const LLMAPIKeyScope&) const = default;
};
