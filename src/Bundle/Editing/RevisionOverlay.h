#pragma once

#include "Bundle/Build/BundleContents.h"
#include "Bundle/Editing/RevisionRemoval.h"
#include "Bundle/Editing/SupplementStaging.h"
#include "Bundle/Inspection/VantleBundleMaterializationSession.h"

/// Completes the documents of a revision, which was built like a first bundle: they get what the user wrote, now or for
/// an earlier revision, and tell what the revision was made from.
///
/// `semanticTask` is the task with the AI draft of the old bundle, if that had one. `bundle` is what was built and
/// `folder` where its documents lie. Files are rewritten, never added or removed. Throws VantleBundleRevisionError,
/// JsonError and FileError.
void applyUserAuthoredOverlay(const VantleBundleDraft& draft, const RevisionRemoval& removal,
                              const std::vector<StagedSupplement>& supplements,
                              const std::optional<BundleTaskDocument>& semanticTask, const VantleArchiveIO& source,
                              const BundleContents& bundle, const QString& folder);
