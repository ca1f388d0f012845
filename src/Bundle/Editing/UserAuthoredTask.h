#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

/// What the user wrote about a task, for this revision or an earlier one.
struct UserAuthoredTask {
    std::optional<QString> instruction;
    std::optional<QString> workflow;

    /// The steps that the recording shows, also when the user has added to them.
    static std::vector<BundleTaskDocument::WorkflowStep> recordedSteps(const BundleTaskDocument& task);

    /// The task document with these texts: the task in place of the recorded one, the steps after the recorded ones.
    /// What they tell is no longer missing.
    BundleTaskDocument applied(BundleTaskDocument task) const;
};
