#pragma once

#include <QString>

/// How the trash and the stores of unfinished work meet their folders: a link in place of a folder or a file, and a
/// stored path that leads out of its folder, are refused with the RecoveryStoreError `unsafePath`.
namespace RecoveryPaths {

/// The place that a stored path such as "screens/1.png" names below a folder.
QString contained(const QString& relativePath, const QString& folder);

void requireFile(const QString& path);
void requireFolder(const QString& path);
/// Both must be folders, and the first lie in the second itself.
void requireFolderDirectlyIn(const QString& path, const QString& parent);
/// Makes a missing folder, and those above it. Throws FileError, too.
void ensureFolder(const QString& path);

}  // namespace RecoveryPaths
