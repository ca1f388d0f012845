#pragma once

#include "Core/Error.h"
#include "Intelligence/Catalog/LLMModelConfiguration.h"
#include "Platform/Settings.h"

class ModelConfigurationStoreError final : public Error {
  public:
    enum class Kind {
        unreadableConfiguration,
        writeFailed,
        credentialRollbackFailed,  ///< and the key that was replaced for it is lost
    };

    explicit ModelConfigurationStoreError(Kind kind);

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};

/// Keeps the user's choice of a model from one start to the next; never a key. Usable from any thread.
class ModelConfigurationStore {
  public:
    explicit ModelConfigurationStore(Settings& settings) : settings_(settings) {}

    /// Nothing when none was chosen. Throws ModelConfigurationStoreError `unreadableConfiguration`.
    std::optional<LLMModelConfiguration> load() const;
    /// Both throw ModelConfigurationStoreError `writeFailed`, and then nothing has changed.
    void save(const LLMModelConfiguration& configuration);
    void clear();

  private:
    Settings& settings_;
};
