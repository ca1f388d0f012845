#include "Bundle/Trash/RecoveryPaths.h"

#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"

namespace {

void require(bool isSafe) {
    if (!isSafe) throw RecoveryStoreError(RecoveryStoreError::Kind::unsafePath);
}

}  // namespace

QString RecoveryPaths::contained(const QString& relativePath, const QString& folder) {
    const std::optional<QString> path = Paths::contained(relativePath, folder);
    require(path.has_value());
    return *path;  // NOLINT(bugprone-unchecked-optional-access)
}

void RecoveryPaths::requireFile(const QString& path) { require(Files::isFile(path)); }

void RecoveryPaths::requireFolder(const QString& path) { require(Files::isFolder(path)); }

void RecoveryPaths::requireFolderDirectlyIn(const QString& path, const QString& parent) {
    requireFolder(parent);
    requireFolder(path);
    require(Paths::isDirectlyInside(path, parent));
}

void RecoveryPaths::ensureFolder(const QString& path) {
    if (!Files::exists(path)) Files::ensureFolder(path);
    requireFolder(path);
}
