#pragma once

#include "Core/Json/JSONValue.h"

namespace SemanticTaskCompiler {

/// The JSON Schema of an answer, for providers that can hold a model to one.
const JSONValue& candidateJSONSchema();

}  // namespace SemanticTaskCompiler
