#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

#include <set>

/// Makes known unknowns of what a language model's draft leaves open, in place of those of an earlier draft.
void tellOpenQuestions(BundleTaskDocument& task, const std::vector<SemanticTaskCompiler::Candidate::Claim>& questions);

/// Takes away what the task no longer fails to tell, known unknowns and reason codes alike, and judges by the rest
/// whether it is ready.
void reconcileReadiness(BundleTaskDocument& task, const std::set<QString>& told = {});
