#pragma once

#include "Core/Models/Semantic/SemanticTaskInput.h"
#include "Core/Models/Semantic/SemanticTaskPrompt.h"

namespace SemanticTaskCompiler {

/// Asks for a draft of the first schema, in the language of the narration. Throws InputError.
PromptPayload candidatePrompt(const Input& input);

/// What of an input leaves this computer: no audits, no gaps of the recording, and of the narration only the clauses.
Input providerInputProjection(const Input& input);

}  // namespace SemanticTaskCompiler
