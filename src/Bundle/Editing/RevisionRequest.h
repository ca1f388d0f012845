#pragma once

#include "Bundle/Editing/RevisionRemoval.h"
#include "Bundle/Editing/SupplementStaging.h"
#include "Bundle/Inspection/VantleBundleMaterializationSession.h"

/// Makes a recording of a stored work bundle again, from which a revision can be built: without what the user removed,
/// and with what the user added behind everything else on the time line. It tells of every gap that this leaves.
///
/// The files come out of the archive into `folder`, several at once: `check` is asked from several threads. Throws what
/// the session throws, and a VantleBundleRevisionError for a time line that has no room left.
VantleBundleBuildRequest reconstructedRequest(const VantleBundleDraft& draft, const RevisionRemoval& removal,
                                              const std::vector<StagedSupplement>& supplements,
                                              const VantleBundleMaterializationSession& session, const QString& folder,
                                              const StopCheck& check);
