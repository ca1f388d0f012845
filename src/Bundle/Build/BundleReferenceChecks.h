#pragma once

#include "Core/Models/Bundle/VantleBundleBuildRequest.h"

/// Checks that the records of a recording can refer to each other by their ids.
namespace BundleReferenceChecks {

/// Throws VantleBundleError when two events, transcript segments, contexts or assets have the same id.
void validateUniqueRecordIDs(const VantleBundleBuildRequest& request);

/// Names the references that lead nowhere. The bundle is built all the same, and tells of them. `riskFindings` are all
/// that it will have, those of the request included.
std::vector<QString> failureReasons(const VantleBundleBuildRequest& request,
                                    const std::vector<RiskFinding>& riskFindings);

}  // namespace BundleReferenceChecks
