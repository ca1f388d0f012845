#pragma once

#include "Core/Models/Bundle/VantleBundleBuildRequest.h"

/// Names the assets that were made from themselves, directly or by way of others: failure reasons of the bundle.
std::vector<QString> validateAssetDerivationGraph(const std::vector<BundleAssetSource>& assets);
