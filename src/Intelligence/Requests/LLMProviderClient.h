#pragma once

#include "Intelligence/Requests/AIDataSharingUploadLease.h"
#include "Intelligence/Requests/LLMStructuredTextRequest.h"
#include "Network/LLMHTTPTransport.h"
#include "Security/APIKeyVault.h"

/// Sends a request to its provider with the user's key and reads the answer. Each provider is spoken to in its own
/// way: LLMProviderRequest writes, LLMProviderAnswer reads.
class LLMProviderClient {
  public:
    LLMProviderClient(APIKeyVaultProtocol& apiKeyVault, LLMHTTPTransport& transport)
        : apiKeyVault_(apiKeyVault), transport_(transport) {}

    /// As LLMProviderClientProtocol has it, with the user's consent in hand.
    Async<LLMStructuredTextResponse> generateStructuredText(LLMResolvedModelConfiguration configuration,
                                                            LLMStructuredTextRequest request,
                                                            AIDataSharingUploadLease lease);

  private:
    APIKeyVaultProtocol& apiKeyVault_;
    LLMHTTPTransport& transport_;
};
