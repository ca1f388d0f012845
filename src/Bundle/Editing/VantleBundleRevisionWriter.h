#pragma once

#include "Bundle/Editing/VantleBundleDraft.h"
#include "Core/Models/Bundle/VantleBundleResult.h"
#include "Core/Time/Clock.h"

#include <stop_token>

/// Saves an edited work bundle as a new one. The old bundle is only read.
///
/// A revision is built as a first bundle is, from all that the old one holds, and then given what the user wrote. It
/// is checked as a reader would before anybody gets it; after a failure nothing is left of it.
///
/// This blocks its thread, for minutes at worst: run it in the background. Several may run at once.
class VantleBundleRevisionWriter {
  public:
    /// All work is done in `temporaryFolder`, which exists and is private.
    VantleBundleRevisionWriter(const Clock& clock, QString temporaryFolder)
        : clock_(clock), temporaryFolder_(std::move(temporaryFolder)) {}

    /// The ZIP is put into `stagingFolder`, which lies in the temporary folder and is made when missing. It is the
    /// caller's, who removes it.
    ///
    /// Throws VantleBundleRevisionError, also when the old bundle is not the one that was inspected; what building and
    /// inspecting a bundle throw; and FileError.
    VantleBundleRevisionResult write(const VantleBundleDraft& draft, const QString& stagingFolder,
                                     std::stop_token stop = {}) const;

  private:
    const Clock& clock_;
    QString temporaryFolder_;
};
