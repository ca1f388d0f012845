#pragma once

#include "Core/Error.h"
#include "Intelligence/Catalog/LLMModelConfiguration.h"

#include <map>

/// One model that the user may choose.
struct LLMModelDescriptor {
    QString id;  ///< the name by which its provider knows it
    QString displayName;
    LLMProvider provider{};
    bool isRecommended = false;

    bool operator==(const LLMModelDescriptor&) const = default;
    void describe(JsonMembers& json);
};

class LLMModelCatalogError final : public Error {
  public:
    enum class Kind { unsupportedConfigurationVersion, unknownCatalogModel, invalidModelID, invalidBaseURL };

    explicit LLMModelCatalogError(Kind kind);

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};

/// The models that can be chosen, and what a stored choice stands for. For the interface thread.
class LLMModelCatalog {
  public:
    /// Those that the application knows by itself.
    static std::vector<LLMModelDescriptor> builtInModels();

    explicit LLMModelCatalog(std::vector<LLMModelDescriptor> models = builtInModels());

    /// In the order in which they are shown.
    const std::vector<LLMModelDescriptor>& visibleModels() const { return visibleModels_; }
    /// Also one that is no longer visible: a stored choice stays good. Nothing for an unknown one.
    std::optional<LLMModelDescriptor> model(const QString& id) const;

    /// Throws LLMModelCatalogError. The address that comes out is encrypted and without credentials, query or fragment.
    LLMResolvedModelConfiguration resolve(const LLMModelConfiguration& configuration) const;
    /// Where the key for this choice lies, even if the choice itself can't be used any more; nothing when that can't be
    /// told.
    std::optional<LLMAPIKeyScope> keyScope(const LLMModelSelection& selection) const;

    /// For models that were checked before. A model that was known stays with its provider.
    void replaceVisibleModels(std::vector<LLMModelDescriptor> models);

  private:
    std::vector<LLMModelDescriptor> visibleModels_;
    std::map<QString, LLMModelDescriptor> modelsByID_;
};
