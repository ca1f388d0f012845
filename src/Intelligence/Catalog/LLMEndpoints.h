#pragma once

#include "Core/Models/LLMProvider.h"

#include <QUrl>

/// The families of requests and answers that the providers speak.
enum class LLMEndpointStyle {
    chatCompletions,
    deepSeekResponses,
    openAIResponses,
    anthropicMessages,
    geminiGenerateContent,
};

// A new provider begins with a line in LLMProvider. Then the compiler asks for its name, address and style in
// LLMEndpoints.cpp; its models go into LLMModelCatalog::builtInModels, and what only its requests have into
// Requests/LLMProviderRequest.cpp, such as its word for not thinking: see `chatBody`. For one that refuses to be told
// the layout of its answer, set `useJSONMode` in Drafts/BYOKSemanticTaskDraftService.cpp.

/// How a provider's name is written, in every language of the interface.
QString displayName(LLMProvider provider);
QUrl defaultBaseURL(LLMProvider provider);
LLMEndpointStyle endpointStyle(LLMProvider provider);
