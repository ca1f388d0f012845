#include "Resources/RuntimeAssetFiles.h"

#include "Bundle/Archive/BundleArchivePreflightError.h"
#include "Bundle/Archive/VantleArchiveIO.h"
#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Core/Files/Copy.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"

#include <set>

namespace {

using Kind = RuntimeAssetError::Kind;

void checkFile(const QString& path, qint64 bytes, const QString& sha256, const StopCheck& check) {
    const InputFile file(path);
    if (file.size() != bytes || VantleFileHash::hexDigest(file, check) != sha256)
        throw RuntimeAssetError(Kind::corrupt);
}

void extractListed(const QString& download, const RuntimeAsset& asset, const QString& folder, const StopCheck& check) {
    try {
        const VantleArchiveIO archive(download, check);
        for (const RuntimeAsset::File& file : asset.files) {
            archive.extractEntry(file.path, folder + u'/' + file.path, file.bytes, check);
        }
    } catch (const BundleArchivePreflightError&) {
        throw RuntimeAssetError(Kind::corrupt);
    } catch (const VantleBundleInspectionError&) {
        throw RuntimeAssetError(Kind::corrupt);
    }
}

}  // namespace

void RuntimeAssetFiles::refuseLinks(const QString& path) {
    if (Paths::resolved(path) != Paths::clean(path)) throw RuntimeAssetError(Kind::unsafePath);
}

void RuntimeAssetFiles::checkFolder(const QString& folder, const RuntimeAsset& asset, const StopCheck& check) {
    refuseLinks(folder);
    std::set<QString> expected;
    for (const RuntimeAsset::File& file : asset.files) expected.insert(file.path);
    std::set<QString> found;
    for (const FolderEntry& entry : Files::contents(folder)) {
        if (entry.kind == FileKind::link) throw RuntimeAssetError(Kind::unsafePath);
        if (entry.kind != FileKind::folder) found.insert(entry.path);
    }
    if (found != expected) throw RuntimeAssetError(Kind::corrupt);
    for (const RuntimeAsset::File& file : asset.files) {
        checkFile(folder + u'/' + file.path, file.bytes, file.sha256, check);
    }
}

void RuntimeAssetFiles::unpack(const QString& download, const RuntimeAsset& asset, const QString& folder,
                               const StopCheck& check) {
    checkFile(download, asset.bytes, asset.sha256, check);
    if (asset.kind == u"zip") {
        extractListed(download, asset, folder, check);
    } else if (asset.files.size() == 1) {
        Files::linkOrCopy(InputFile(download), folder + u'/' + asset.files.front().path, check);
    } else {
        throw RuntimeAssetError(Kind::invalidCatalog);
    }
    checkFolder(folder, asset, check);
}
