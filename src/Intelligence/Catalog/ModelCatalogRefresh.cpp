#include "Intelligence/Catalog/ModelCatalogRefresh.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Text/Characters.h"
#include "Core/Text/CodePoints.h"
#include "Intelligence/Requests/LLMProviderClientError.h"

#include <algorithm>
#include <set>

namespace {

using Kind = LLMModelCatalogError::Kind;

const QString cacheKey = QStringLiteral("intelligence.model-catalog.v1");

struct ModelCatalogSnapshot {
    qint64 version = 0;
    QString updatedAt;
    std::vector<LLMModelDescriptor> models;

    void describe(JsonMembers& json) {
        json.member("version", version);
        json.member("updatedAt", updatedAt);
        json.member("models", models);
    }
};

bool isName(const QString& text, qsizetype mostCharacters) {
    return !text.isEmpty() && !Text::hasMoreCharactersThan(text, mostCharacters);
}

/// Throws LLMModelCatalogError.
void validate(const ModelCatalogSnapshot& snapshot, const LLMModelCatalog& catalog) {
    constexpr std::size_t mostModels = 400;
    std::set<QString> ids;
    for (const LLMModelDescriptor& model : snapshot.models) ids.insert(model.id);
    if (snapshot.version != 1 || !isName(snapshot.updatedAt, 79) || ids.empty() || ids.size() > mostModels ||
        ids.size() != snapshot.models.size()) {
        throw LLMModelCatalogError(Kind::unknownCatalogModel);
    }
    for (const LLMModelDescriptor& model : snapshot.models) {
        const auto known = catalog.model(model.id);
        if (!isName(model.displayName, 100) || std::ranges::any_of(model.displayName.toUcs4(), Text::isControl) ||
            (known && known->provider != model.provider)) {
            throw LLMModelCatalogError(Kind::invalidModelID);
        }
        catalog.resolve({.selection = {.modelID = model.id, .provider = model.provider}});
    }
}

}  // namespace

QUrl ModelCatalogRefresh::defaultEndpoint() { return QUrl(QStringLiteral(MODEL_CATALOG_URL)); }

void ModelCatalogRefresh::applyCached() {
    const auto document = settings_.value<QByteArray>(cacheKey);
    if (document) ignoringErrors([&] { apply(*document); });
}

Async<> ModelCatalogRefresh::fetch() {
    constexpr qint64 mostBytes = 256 << 10;
    constexpr qint64 timeoutMs = 12'000;
    const LLMHTTPResponse response = co_await transport_.send({.url = endpoint_}, mostBytes, timeoutMs);
    if (response.statusCode != 200) throw LLMProviderClientError::rejected(response.statusCode);
    apply(response.body);
    ignoringErrors([&] { settings_.set(cacheKey, response.body); });
}

void ModelCatalogRefresh::apply(const QByteArray& document) {
    auto snapshot = fromJson<ModelCatalogSnapshot>(document);
    validate(snapshot, catalog_);
    catalog_.replaceVisibleModels(std::move(snapshot.models));
}
