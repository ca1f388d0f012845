#pragma once

#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateValidation.h"

namespace SemanticTaskCompiler {

/// A draft is written in the language of the narration.
enum class OutputLanguage { simplifiedChinese, english };

OutputLanguage primaryOutputLanguage(const Input& input);

/// Every text of the draft is Chinese in the main. Names of products don't count.
void validateSimplifiedChineseProjection(const Candidate& candidate, Issues& issues);

}  // namespace SemanticTaskCompiler
