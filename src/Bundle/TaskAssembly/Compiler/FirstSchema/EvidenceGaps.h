#pragma once

#include "Core/Models/Semantic/SemanticTaskInput.h"

namespace SemanticTaskCompiler {

/// True for a known unknown that tells only how complete the recording is, which says nothing about the task.
bool isCaptureGap(const Input::Evidence& item);

}  // namespace SemanticTaskCompiler
