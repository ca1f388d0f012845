#pragma once

#include "Bundle/Editing/VantleBundleSupplement.h"
#include "Core/Models/Bundle/VantleBundleBuildRequest.h"
#include "Core/StopCheck.h"

#include <vector>

/// A file that the user adds to a work bundle, checked and copied to where it can't change any more.
struct StagedSupplement {
    BundleAssetSource asset;
    QString originalFileName;
    Date importedAt;
    std::optional<qint64> durationMs;  ///< of sound
    bool mayBeFromLoudspeakers = false;
    std::optional<SpokenText> transcript;

    bool isAudio() const { return durationMs.has_value(); }
};

/// Looks at a file as `stageSupplements` will, so that the user hears at once what is wrong with it. Throws the same.
/// Returns how long sound lasts, in milliseconds.
std::optional<qint64> checkSupplement(VantleBundleSupplementKind kind, const QString& path);

/// Copies the files into a new folder. They get their times from `startMs` on, a millisecond apart.
///
/// The files come from anywhere. One that is no plain file, is too large, changes meanwhile, or is not a picture or
/// sound that can be decoded, throws a VantleBundleRevisionError; others are FileErrors.
std::vector<StagedSupplement> stageSupplements(const std::vector<VantleBundleSupplement>& supplements,
                                               const QString& folder, qint64 startMs, const StopCheck& check);
