#pragma once

#include "Core/Text/RawValue.h"

/// The companies whose language models the application can use, in the order in which it lists them.
enum class LLMProvider { deepSeek, volcengine, qwen, moonshot, zhipu, openAI, anthropic, gemini };
template <>
struct RawValues<LLMProvider> {
    static constexpr std::array texts{"deepSeek", "volcengine", "qwen",      "moonshot",
                                      "zhipu",    "openAI",     "anthropic", "gemini"};
};
