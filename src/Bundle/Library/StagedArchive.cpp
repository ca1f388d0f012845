#include "Bundle/Library/StagedArchive.h"

#include "Core/Files/Copy.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Files/VantleFileHash.h"

StagedArchive::StagedArchive(const QString& source, const QString& libraryDirectory, const StopCheck& check)
    : StagedArchive(Paths::unfinished(libraryDirectory + QStringLiteral("/archive"))) {
    Files::copy(source, path_, check);
    sha256_ = VantleFileHash::hexDigest(path_, check);
    Files::makeReadOnly(path_);
}

void StagedArchive::installAs(const QString& path) {
    // Whoever writes the index next waits for the folder to be on the disk, new name included.
    Files::move(path_, path, Storage::temporary);
    path_ = path;
}

void StagedArchive::discard() noexcept {
    if (!path_.isEmpty()) ignoringErrors([this] { Files::remove(path_); });
    path_.clear();
}
