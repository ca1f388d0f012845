#pragma once

#include "Intelligence/Catalog/LLMEndpoints.h"
#include "Security/LLMAPIKeyScope.h"

class JsonMembers;

/// Which model the user chose: one of the catalog, or any other by its provider.
struct LLMModelSelection {
    QString modelID;
    std::optional<LLMProvider> provider;  ///< none for a model of the catalog, which knows it
    std::optional<QString> baseURL;       ///< in place of the provider's own address, as it was written

    bool operator==(const LLMModelSelection&) const = default;
    void describe(JsonMembers& json);
};

/// The choice as it is stored. LLMModelCatalog tells whether it can be used.
struct LLMModelConfiguration {
    static constexpr qint64 currentVersion = 1;

    qint64 version = currentVersion;
    LLMModelSelection selection;

    bool operator==(const LLMModelConfiguration&) const = default;
    void describe(JsonMembers& json);
};

/// Everything that a request needs to know about the model. Its address is safe: see LLMModelCatalog::resolve.
struct LLMResolvedModelConfiguration {
    QString modelID;
    QString displayName;
    LLMProvider provider{};
    QUrl baseURL;

    LLMAPIKeyScope keyScope() const { return {provider, baseURL}; }

    bool operator==(const LLMResolvedModelConfiguration&) const = default;
};
