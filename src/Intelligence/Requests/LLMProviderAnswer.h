#pragma once

#include "Intelligence/Requests/LLMStructuredText.h"

/// What a provider's answer holds.
struct ParsedProviderResponse {
    QString text;
    std::optional<QString> responseID;
    std::optional<LLMTokenUsage> usage;
};

/// Reads the answer to a request that went well. Throws LLMProviderClientError when the model gave none, or not all.
ParsedProviderResponse parseResponse(const QByteArray& body, LLMEndpointStyle style);

/// Whether a provider refused a request because of what it says.
bool isContentRefusal(const QByteArray& body);
