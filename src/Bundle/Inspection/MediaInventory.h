#pragma once

#include "Bundle/Archive/VantleArchiveIO.h"
#include "Bundle/Inspection/VantleBundleInspection.h"

/// Finds the media of a work bundle: sound first, then the screenshots, each in the order in which they were captured.
namespace MediaInventory {

/// Looks at the assets and the visual evidence of the inspection. Recordings are measured one by one, in
/// `temporaryFolder`, of which this needs no more than the largest of them. `provenance` is by asset id.
///
/// A recording that can't be measured is listed with the reason. One that is larger than its record says throws a
/// VantleBundleInspectionError.
std::vector<VantleBundleMediaItem> makeMediaItems(const VantleBundleInspection& inspection,
                                                  const std::map<QString, QString>& provenance,
                                                  const VantleArchiveIO& archive, const QString& temporaryFolder,
                                                  const StopCheck& check = {});

}  // namespace MediaInventory
