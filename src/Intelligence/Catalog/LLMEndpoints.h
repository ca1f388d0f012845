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

/// How a provider's name is written, in every language of the interface.
QString displayName(LLMProvider provider);
QUrl defaultBaseURL(LLMProvider provider);
LLMEndpointStyle endpointStyle(LLMProvider provider);
