#pragma once

#include "Core/Models/Bundle/VantleBundleBuildRequest.h"

namespace BundleAssetPaths {

/// Gives every asset its final path in the bundle: sound recordings are named after the task, also where an event
/// mentions them. Throws VantleBundleError when a path lies outside the folders for assets, or two are the same.
VantleBundleBuildRequest requestWithNamedRecordings(VantleBundleBuildRequest request);

}  // namespace BundleAssetPaths
