#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Intelligence/Catalog/LLMModelCatalog.h"
#include "Intelligence/Catalog/ModelConfigurationStore.h"
#include "Intelligence/Drafts/SemanticRequestJournal.h"
#include "Intelligence/Requests/LLMStructuredTextRequest.h"
#include "Security/APIKeyVault.h"

/// Has a recorded task organised by the language model that the user has chosen, with the user's own key. For the
/// interface thread.
class BYOKSemanticTaskDraftService {
  public:
    BYOKSemanticTaskDraftService(LLMModelCatalog& catalog, ModelConfigurationStore& configurationStore,
                                 APIKeyVaultProtocol& apiKeyVault, LLMProviderClientProtocol& providerClient)
        : catalog_(catalog),
          configurationStore_(configurationStore),
          apiKeyVault_(apiKeyVault),
          providerClient_(providerClient) {}

    /// Whether a model is chosen. Its key may be missing: the keyring is asked only when there is something to draft,
    /// since the user may have to open it. Throws when it can't be told.
    bool hasModel() const { return configurationStore_.load().has_value(); }

    /// Asks once, or not at all when the journal has the answer. Throws SemanticTaskDraftServiceError, also for an
    /// answer that does not stand the test; RecordingTaskOrganizer::Failure; and what the provider's client throws.
    Async<SemanticTaskCompiler::Compilation> generateDraft(BundleTaskDocument task, SemanticRequestJournal journal);

  private:
    Async<bool> hasUsableBYOK();

    LLMModelCatalog& catalog_;
    ModelConfigurationStore& configurationStore_;
    APIKeyVaultProtocol& apiKeyVault_;
    LLMProviderClientProtocol& providerClient_;
};
