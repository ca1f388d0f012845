#pragma once

#include "Bundle/Editing/VantleBundleDraft.h"

/// The task of a revision with the AI draft that the old bundle had; nothing when that had none, and when the user has
/// written both the task and the steps: then nothing of it is left. `rebuilt` is the task as the revision tells it
/// without one.
///
/// Throws VantleBundleRevisionError `semanticEvidenceChanged` when the user takes away what the draft rests on.
std::optional<BundleTaskDocument> inheritedSemanticTask(const VantleBundleDraft& draft, BundleTaskDocument rebuilt);
