#pragma once

#include "App/Library/UnsavedChanges.h"
#include "Core/StopCheck.h"

#include <QStringList>

/// Files that the user adds to a work bundle. Looking at them takes its time: both functions are for the background.
///
/// What can be added is decided elsewhere: the largest file by `BundleArchivePreflight::Limits`, the formats of sound
/// by `LibAv::openSound`, and the endings that are offered by `ScreenshotsSection.qml`.
struct ImportedFiles {
    std::vector<UnsavedFile> usable;
    // The others, by their names:
    QStringList damaged;
    QStringList tooLarge;
    QStringList unkept;  ///< with the reason, such as a full disk
    int missing = 0;

    /// Copies those that can be used into the folder, so that they stay what they are.
    static ImportedFiles copied(const QStringList& paths, VantleBundleSupplementKind kind, const QString& folder,
                                Date now, const StopCheck& check);
    /// Files that lie there already. A note whose recording was interrupted is completed.
    static ImportedFiles found(const std::vector<UnsavedFile>& files, const QString& folder, const StopCheck& check);

    /// Tells the user about those that can't be used; empty when all can.
    QString complaint() const;

  private:
    /// Finds out, too, how long its sound lasts.
    bool isUsable(UnsavedFile& file, const QString& path);
};
