#pragma once

#include "Bundle/Editing/RevisionRemoval.h"

/// The task of a revision with the AI draft that the old bundle had; nothing when that had none. `rebuilt` is the task
/// as the revision tells it without one.
///
/// Throws VantleBundleRevisionError `semanticEvidenceChanged` when the user takes away what the draft rests on.
std::optional<BundleTaskDocument> inheritedSemanticTask(const VantleBundleDraft& draft, const RevisionRemoval& removal,
                                                        BundleTaskDocument rebuilt);
