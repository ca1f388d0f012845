#pragma once

#include "Core/Models/Semantic/SemanticTaskCandidate.h"
#include "Core/Models/Semantic/SemanticTaskInput.h"

namespace SemanticTaskCompiler {

/// The draft as it is judged and kept: hints give way to the evidence they name, and what the model has no say in
/// (gates, examples, the target of a new instance) comes from the input. Never rejects.
Candidate normalizeCandidateEnvelope(Candidate candidate, const Input& input);

}  // namespace SemanticTaskCompiler
