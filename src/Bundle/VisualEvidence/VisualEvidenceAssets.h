#pragma once

#include "Bundle/VisualEvidence/AgentVisualEvidenceAsset.h"
#include "Core/Models/Bundle/VantleBundleBuildRequest.h"
#include "Core/StopCheck.h"

/// The screenshots and other pictures among the files of a recording, for the planner. A missing file, a folder or a
/// link is left out. Throws only what `check` throws.
std::vector<AgentVisualEvidenceAsset> makeVisualEvidenceAssets(const std::vector<BundleAssetSource>& sources,
                                                               std::vector<SessionEvent> events,
                                                               std::vector<ContextSnapshot> contexts,
                                                               const StopCheck& check = {});
