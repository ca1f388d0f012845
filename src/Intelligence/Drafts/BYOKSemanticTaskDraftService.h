#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Intelligence/Catalog/LLMModelCatalog.h"
#include "Intelligence/Catalog/ModelConfigurationStore.h"
#include "Intelligence/Drafts/SemanticRequestJournal.h"
#include "Intelligence/Requests/LLMStructuredTextRequest.h"
#include "Security/KeyringQuestion.h"

/// Has a recorded task organised by the language model that the user has chosen, with the user's own key. For the
/// interface thread.
class BYOKSemanticTaskDraftService {
  public:
    BYOKSemanticTaskDraftService(LLMModelCatalog& catalog, ModelConfigurationStore& configurationStore,
                                 KeyringQuestion& keyring, LLMProviderClientProtocol& providerClient)
        : catalog_(catalog),
          configurationStore_(configurationStore),
          keyring_(keyring),
          providerClient_(providerClient) {}

    /// Whether a model is chosen. Its key may be missing: the keyring is asked only when there is something to draft,
    /// since the user may have to open it. Throws when it can't be told.
    bool hasModel() const { return configurationStore_.load().has_value(); }

    /// Asks once, or not at all when the journal has the answer. Throws SemanticTaskDraftServiceError, also for an
    /// answer that does not stand the test; RecordingTaskOrganizer::Failure; KeyringIsClosedError, after which it can
    /// be called again by the same ID; and what the provider's client throws.
    Async<SemanticTaskCompiler::Compilation> generateDraft(BundleTaskDocument task, QUuid requestID,
                                                           SemanticRequestJournal journal);

  private:
    Async<bool> hasUsableBYOK(QUuid requestID);

    LLMModelCatalog& catalog_;
    ModelConfigurationStore& configurationStore_;
    KeyringQuestion& keyring_;
    LLMProviderClientProtocol& providerClient_;
};
