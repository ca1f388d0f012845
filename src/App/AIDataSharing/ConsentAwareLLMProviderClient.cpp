#include "App/AIDataSharing/ConsentAwareLLMProviderClient.h"

Async<LLMStructuredTextResponse> ConsentAwareLLMProviderClient::generateStructuredText(
    LLMResolvedModelConfiguration configuration, LLMStructuredTextRequest request) {
    const AIDataSharingRecipient recipient{displayName(configuration.provider), configuration.baseURL};
    const AIDataSharingUploadLease lease = co_await consent_.authorizeForUpload(recipient);
    co_return co_await underlying_.generateStructuredText(std::move(configuration), std::move(request), lease);
}
