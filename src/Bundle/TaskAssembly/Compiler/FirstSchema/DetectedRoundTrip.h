#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

namespace SemanticTaskCompiler {

/// Something was copied in one application, worked on in another, and pasted in the first one again.
struct DetectedRoundTrip {
    std::vector<QString> stepRefs;  ///< of the steps at the source, in the other application, and back
    QString sourceApplication;
};

std::optional<DetectedRoundTrip> detectedRoundTrip(std::vector<BundleTaskDocument::WorkflowStep> workflow);

}  // namespace SemanticTaskCompiler
