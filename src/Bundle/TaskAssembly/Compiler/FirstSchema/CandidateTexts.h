#pragma once

#include "Core/Models/Semantic/SemanticTaskCandidate.h"

namespace SemanticTaskCompiler {

/// An accepted draft as the texts that a work bundle keeps. They have Chinese labels in every language.
QString renderTaskInstruction(const Candidate& candidate);
QString renderWorkflow(const Candidate& candidate);

}  // namespace SemanticTaskCompiler
