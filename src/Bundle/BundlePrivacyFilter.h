#pragma once

#include "Core/Models/Bundle/VantleBundleBuildRequest.h"

/// Keeps out of work bundles what the application recorded of itself, raw keyboard events, and every field of an event
/// that may hold typed text. What is taken out leaves no trace.
namespace BundlePrivacyFilter {

VantleBundleBuildRequest privacyFilteredRequest(VantleBundleBuildRequest request);

}  // namespace BundlePrivacyFilter
