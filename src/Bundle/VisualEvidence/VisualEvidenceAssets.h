#pragma once

#include "Bundle/Build/BundledRecording.h"
#include "Bundle/VisualEvidence/AgentVisualEvidenceAsset.h"
#include "Core/StopCheck.h"

/// The screenshots and other pictures among the files of a recording, for the planner. A missing or empty file,
/// a folder or a link is left out. Throws only what `check` throws.
std::vector<AgentVisualEvidenceAsset> makeVisualEvidenceAssets(const BundledRecording& recording,
                                                               const StopCheck& check = {});
