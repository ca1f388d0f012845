#pragma once

#include "Bundle/Editing/VantleBundleSupplement.h"

#include <QStringList>

/// Files that the user wants to add to a work bundle. Looks at all of them, which takes its time.
struct ImportedFiles {
    QStringList usable;
    QStringList damaged;  ///< by their names
    int missing = 0;

    ImportedFiles(const QStringList& paths, VantleBundleSupplementKind kind);

    /// Tells the user about those that can't be used.
    QString complaint() const;
};
