#include "Intelligence/Catalog/LLMModelConfiguration.h"

#include "Core/Json/JsonRecord.h"

namespace {

/// The selection's own members, which lie in an object that names its kind.
struct CatalogMembers {
    LLMModelSelection& selection;

    void describe(JsonMembers& json) {
        json.member("modelID", selection.modelID);
        json.member("advancedBaseURL", selection.baseURL);
    }
};

struct CustomMembers {
    LLMModelSelection& selection;

    void describe(JsonMembers& json) {
        if (!selection.provider) selection.provider.emplace();
        json.member("modelID", selection.modelID);
        json.member("provider", *selection.provider);
        json.member("baseURL", selection.baseURL);
    }
};

}  // namespace

void LLMModelSelection::describe(JsonMembers& json) {
    if (json.isReading() && json.object().size() != 1) {
        throw JsonError(QStringLiteral("Invalid number of keys found, expected one."));
    }
    const bool isCustom = json.isReading() ? json.object().contains(QStringLiteral("custom")) : provider.has_value();
    if (isCustom) {
        CustomMembers members{*this};
        json.member("custom", members);
    } else {
        CatalogMembers members{*this};
        json.member("catalog", members);
    }
}

void LLMModelConfiguration::describe(JsonMembers& json) {
    json.member("version", version);
    json.member("selection", selection);
}
