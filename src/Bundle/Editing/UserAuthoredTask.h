#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

/// What the user wrote about a task, for this revision or an earlier one.
struct UserAuthoredTask {
    std::optional<QString> instruction;
    std::optional<QString> workflow;

    /// The task document with these texts in place of the recorded ones. What they tell is no longer missing.
    BundleTaskDocument applied(BundleTaskDocument task) const;
};
