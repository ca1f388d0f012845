#pragma once

#include "Intelligence/Requests/LLMProviderClientError.h"
#include "Intelligence/Requests/LLMStructuredTextRequest.h"

/// What a provider's answer holds.
struct ParsedProviderResponse {
    QString text;
    std::optional<QString> responseID;
    std::optional<LLMTokenUsage> usage;
};

/// Reads the answer to a request that went well. Throws LLMProviderClientError when the model gave none, or not all.
ParsedProviderResponse parseResponse(const QByteArray& body, LLMEndpointStyle style);

/// What the answer to a request that was refused tells about it.
LLMProviderClientError readRefusal(int statusCode, const QByteArray& body);
