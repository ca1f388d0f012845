#pragma once

#include "App/AIDataSharing/AIDataSharingConsentController.h"
#include "Intelligence/Requests/LLMProviderClient.h"

/// Sends nothing to a provider before the user has agreed to share text with it.
class ConsentAwareLLMProviderClient final : public LLMProviderClientProtocol {
  public:
    ConsentAwareLLMProviderClient(AIDataSharingConsentController& consent, LLMProviderClient& underlying)
        : consent_(consent), underlying_(underlying) {}

    Async<LLMStructuredTextResponse> generateStructuredText(LLMResolvedModelConfiguration configuration,
                                                            LLMStructuredTextRequest request) override;

  private:
    AIDataSharingConsentController& consent_;
    LLMProviderClient& underlying_;
};
