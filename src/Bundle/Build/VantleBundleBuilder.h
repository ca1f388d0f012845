#pragma once

#include "Bundle/Archive/BundleArchivePreflight.h"
#include "Bundle/Build/BundleContents.h"
#include "Core/Models/Bundle/VantleBundleResult.h"
#include "Core/Text/Canonical.h"
#include "Core/Time/Clock.h"

#include <stop_token>

/// Makes a work bundle from a recording: one ZIP from which a desktop agent can do the work.
///
/// The files of the recording are only read. What is missing or damaged in the evidence is told in the bundle; only
/// input that can't be packed safely, the file system and the time limit make a build fail. Then nothing is left of it.
///
/// A build blocks its thread, for minutes at worst: run it in the background. Several may run at once.
class VantleBundleBuilder {
  public:
    struct Limits {
        BundleArchivePreflight archivePreflight;
        double archiveTimeoutSeconds = 120;
        double buildTimeoutSeconds = 180;
    };

    /// What is special about a new revision of a bundle. Its screenshots were chosen before: all of them stay.
    struct Revision {
        /// Changes the documents in this folder, before they are hashed and packed.
        std::function<void(const BundleContents& bundle, const QString& folder)> overlay;
        /// The hashes of files that nobody else needs, by asset id. They are moved into the bundle.
        std::map<QString, QString, Text::Less> movableFiles;
    };

    /// All work is done in `temporaryFolder`, which exists and is private.
    VantleBundleBuilder(const Clock& clock, QString temporaryFolder)
        : VantleBundleBuilder(clock, std::move(temporaryFolder), Limits()) {}
    VantleBundleBuilder(const Clock& clock, QString temporaryFolder, const Limits& limits);

    /// The ZIP is put into `outputFolder`, which is made when missing; without one, into "Brivanta-Output" in the
    /// temporary folder.
    ///
    /// Throws VantleBundleError, also when `stop` ends the build (`buildTimedOut`); BundleArchivePreflightError when a
    /// bundle would be too large; FileError; and what an overlay throws.
    VantleBundleResult build(const VantleBundleBuildRequest& request, const std::optional<QString>& outputFolder = {},
                             std::stop_token stop = {}, const std::optional<Revision>& revision = {}) const;

  private:
    const Clock& clock_;
    QString temporaryFolder_;
    Limits limits_;
};
