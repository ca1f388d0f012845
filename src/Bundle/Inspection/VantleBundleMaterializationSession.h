#pragma once

#include "Bundle/Archive/VantleArchiveIO.h"
#include "Bundle/Inspection/VantleBundleInspection.h"

/// Gets the media of one inspected work bundle out of its archive, to be looked at, played or packed again.
///
/// Files are named after their assets, so that the folder given is a cache: what is there already is only checked.
/// A file is there whole and verified or not at all. The functions block their thread; any number of threads may call
/// them at once, also for the same asset and folder. Failures are VantleBundleInspectionErrors and FileErrors.
class VantleBundleMaterializationSession {
  public:
    /// Opens the archive. Throws BundleArchivePreflightError, too.
    explicit VantleBundleMaterializationSession(VantleBundleInspection inspection);

    const VantleBundleInspection& inspection() const { return inspection_; }
    const VantleArchiveIO& archive() const { return archive_; }

    /// Returns the path of the asset's file, byte for byte as it is in the bundle.
    QString materializeOriginal(const QString& assetID, const QString& folder, const StopCheck& check = {}) const;

    /// Returns the path of a PNG picture whose longer edge has at most so many pixels, between 64 and 2048. Small
    /// screenshots keep their size. The original goes into the folder "originals" beside it.
    QString materializeThumbnail(const QString& assetID, int maximumPixelSize, const QString& folder,
                                 const StopCheck& check = {}) const;

    /// Throws `archiveChanged` unless the archive that the media come from still is the inspected one. Reads all of it
    /// if the file was touched.
    void requireInspectedArchive(const StopCheck& check = {}) const;

  private:
    VantleBundleInspection inspection_;
    VantleArchiveIO archive_;
};
