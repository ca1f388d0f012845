#pragma once

#include "Bundle/TaskAssembly/Compiler/FirstSchema/OutputLanguage.h"

namespace SemanticTaskCompiler {

/// A list for the model to go through before it answers: one line for each relation that the input has a hint for.
/// Empty without hints.
QString relationOutputSelfCheck(const Input& input, OutputLanguage language);

}  // namespace SemanticTaskCompiler
