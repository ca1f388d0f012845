#pragma once

#include "Core/Models/Bundle/VantleBundleBuildRequest.h"

namespace BundleAssetPaths {

/// Gives every asset its final path in the bundle, also where an event mentions it: sound recordings are named after
/// the task, and names that a reader would refuse are changed. Throws VantleBundleError when a path lies outside the
/// folders for assets, or two are the same.
VantleBundleBuildRequest requestWithNamedRecordings(VantleBundleBuildRequest request);

}  // namespace BundleAssetPaths
