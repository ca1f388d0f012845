#pragma once

#include "Intelligence/Catalog/LLMModelCatalog.h"
#include "Network/LLMHTTPTransport.h"
#include "Platform/Settings.h"

/// Updates the catalog without a new version of the application, from a small document on a server of its makers. No
/// key and nothing about the user is sent. For the interface thread.
class ModelCatalogRefresh {
  public:
    /// The document's address: a setting of the build, MODEL_CATALOG_URL. Empty when there is none; then nothing is
    /// ever asked for, and the catalog is the one that the application was built with.
    static QUrl defaultEndpoint();

    ModelCatalogRefresh(LLMHTTPTransport& transport, Settings& settings, LLMModelCatalog& catalog,
                        QUrl endpoint = defaultEndpoint())
        : transport_(transport), settings_(settings), catalog_(catalog), endpoint_(std::move(endpoint)) {}

    bool hasEndpoint() const { return !endpoint_.isEmpty(); }
    /// Shows the models of the last document that was good; those there are when there is none.
    void applyCached();
    /// Fetches the document, shows its models and keeps it. When something is wrong it throws an Error and changes
    /// nothing.
    Async<> fetch();

  private:
    void apply(const QByteArray& document);

    LLMHTTPTransport& transport_;
    Settings& settings_;
    LLMModelCatalog& catalog_;
    const QUrl endpoint_;
};
