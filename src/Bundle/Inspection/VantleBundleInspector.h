#pragma once

#include "Bundle/Inspection/VantleBundleInspection.h"

/// Opens a work bundle and reads all that it tells. Nothing in the file is trusted: first the archive is checked, then
/// the hash of every file in it, then every document.
///
/// An inspection reads the whole archive and blocks its thread: run it in the background. Several may run at once.
class VantleBundleInspector {
  public:
    /// The folder exists and is private. It needs room for the largest sound recording of a bundle.
    explicit VantleBundleInspector(QString temporaryFolder) : temporaryFolder_(std::move(temporaryFolder)) {}

    /// `check` is asked from several threads.
    ///
    /// Throws BundleArchivePreflightError or VantleBundleInspectionError for what is wrong with the bundle, the latter
    /// also when the archive changes while it is read; and FileError.
    VantleBundleInspection inspect(const QString& archivePath, const StopCheck& check = {}) const;

  private:
    QString temporaryFolder_;
};
