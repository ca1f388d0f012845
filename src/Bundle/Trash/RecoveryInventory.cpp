#include "Bundle/Trash/RecoveryInventory.h"

#include "Bundle/Trash/RecoveryPaths.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/InParallel.h"

#include <algorithm>

using Kind = RecoveryStoreError::Kind;

std::vector<RecoveryFileRecord> RecoveryInventory::of(const QString& folder, const QString& prefix,
                                                      const StopCheck& check) {
    RecoveryPaths::requireFolder(folder);
    std::vector<QString> paths;
    std::vector<RecoveryFileRecord> files;
    qint64 bytesLeft = RecoveryManifest::maximumBytes;
    for (const auto& [name, kind] : Files::contents(folder)) {
        if (kind == FileKind::folder) continue;
        if (kind == FileKind::missing) throw RecoveryStoreError(Kind::unavailable);
        const auto file = Files::identity(paths.emplace_back(folder + u'/' + name));
        if (!file) throw RecoveryStoreError(Kind::unsafePath);
        bytesLeft -= file->byteSize;
        if (bytesLeft < 0 || files.size() == RecoveryManifest::maximumFileCount) {
            throw RecoveryStoreError(Kind::invalidManifest);
        }
        files.push_back({.relativePath = prefix + u'/' + name, .byteSize = file->byteSize});
    }
    inParallel(files.size(), [&](std::size_t i) { files[i].sha256 = VantleFileHash::hexDigest(paths[i], check); });
    return files;
}

bool RecoveryInventory::isContent(const QString& folder, const RecoveryManifest& manifest, const StopCheck& check) {
    std::vector<RecoveryFileRecord> expected = manifest.files;
    std::ranges::sort(expected, {}, [](const RecoveryFileRecord& file) { return file.relativePath.toUtf8(); });
    return of(folder, manifest.contentFolder(), check) == expected;
}
