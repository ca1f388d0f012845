#pragma once

#include "Bundle/Build/BundleAssetStaging.h"
#include "Bundle/Build/BundleContents.h"

/// Works out what a bundle tells, once its recording, its contract, its choice of screenshots and its files are known.
void interpret(BundleContents& bundle, StagedAssets staged, const StopCheck& check);
