#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

#include <set>

/// What the user wrote about a task, for this revision or an earlier one.
struct UserAuthoredTask {
    std::optional<QString> instruction;
    std::optional<QString> workflow;

    /// The task document with these texts in place of the recorded ones. What they tell is no longer missing.
    BundleTaskDocument applied(BundleTaskDocument task) const;
};

/// Makes known unknowns of what a language model's draft leaves open, in place of those of an earlier draft.
void tellOpenQuestions(BundleTaskDocument& task, const std::vector<SemanticTaskCompiler::Candidate::Claim>& questions);

/// Takes away what the task no longer fails to tell, known unknowns and reason codes alike, and judges its readiness
/// anew.
void reconcileReadiness(BundleTaskDocument& task, const std::set<QString>& told);
