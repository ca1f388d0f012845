#pragma once

#include "Bundle/TaskAssembly/Compiler/FirstSchema/TranscriptProjection.h"

namespace SemanticTaskCompiler {

/// One hint for each relation between pieces of evidence that a language model tends to flatten.
std::vector<Input::Evidence> deterministicSemanticHints(const TranscriptProjection& transcript,
                                                        const std::vector<BundleTaskDocument::WorkflowStep>& workflow,
                                                        bool requiresNewInstance);

}  // namespace SemanticTaskCompiler
