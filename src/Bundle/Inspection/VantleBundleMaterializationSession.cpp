#include "Bundle/Inspection/VantleBundleMaterializationSession.h"

#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Bundle/Inspection/PictureReader.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Files/Sha256.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Text/Canonical.h"

#include <QBuffer>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Failure = VantleBundleInspectionError;

/// Gives a file its whole content, unless one with its name is there, or another thread is faster. Tells whether it
/// did.
bool writeOnce(const QString& path, const std::function<void(OutputFile&)>& write) {
    try {
        OutputFile file(path, OutputFile::Existing::refused, Storage::temporary);
        write(file);
        file.finish();
        return true;
    } catch (const FileError& error) {
        if (error.kind() != FileError::Kind::exists) throw;
        return false;
    }
}

/// The element with this id, or the end.
template <typename Element>
auto find(const std::vector<Element>& elements, const QString& id) {
    return std::ranges::find_if(elements, [&id](const Element& element) { return Text::sameText(element.id, id); });
}

QByteArray thumbnail(const QString& picturePath, int maximumPixelSize) {
    QImage image = readPicture(picturePath);
    if (std::max(image.width(), image.height()) > maximumPixelSize) {
        image = image.scaled(maximumPixelSize, maximumPixelSize, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    }
    QBuffer png;
    png.open(QIODevice::WriteOnly);
    if (!image.save(&png, "PNG")) {
        throw Failure::unsupportedMediaOperation(u"The screenshot format could not be decoded into a thumbnail."_s);
    }
    return png.data();
}

}  // namespace

VantleBundleMaterializationSession::VantleBundleMaterializationSession(VantleBundleInspection inspection)
    : inspection_(std::move(inspection)), archive_(inspection_.archivePath) {}

QString VantleBundleMaterializationSession::materializeOriginal(const QString& assetID, const QString& folder,
                                                                const StopCheck& check) const {
    const auto asset = find(inspection_.assetRecords, assetID);
    if (asset == inspection_.assetRecords.end()) throw Failure::mediaNotFound(assetID);
    if (asset->status != AssetRecord::Status::present || !archive_.contains(asset->relativePath)) {
        throw Failure::mediaNotMaterialized(assetID);
    }

    const QString extension = Paths::extension(asset->relativePath).toLower();
    const QString path = folder + u'/' + VantleFileHash::hexDigest(assetID.toUtf8()) + u"-original."_s +
                         (extension.isEmpty() ? u"asset"_s : extension);
    const auto requireDigest = [&](const QString& digest, const QString& name) {
        if (!asset->sha256.isEmpty() && digest != asset->sha256.toLower()) throw Failure::checksumMismatch(name);
    };
    Files::ensureFolder(folder);
    const bool isNew = writeOnce(path, [&](OutputFile& file) {
        Sha256 hash;
        const auto take = [&](QByteArrayView piece) {
            hash.add(piece);
            file.write(piece);
        };
        archive_.readPieces(asset->relativePath, std::max<qint64>(asset->byteSize, 0), take, check);
        requireDigest(hash.hexDigest(), asset->relativePath);
    });
    if (!isNew) requireDigest(VantleFileHash::hexDigest(path, check), path);
    return path;
}

QString VantleBundleMaterializationSession::materializeThumbnail(const QString& assetID, int maximumPixelSize,
                                                                 const QString& folder, const StopCheck& check) const {
    const auto item = find(inspection_.mediaItems, assetID);
    if (item == inspection_.mediaItems.end() || item->kind != VantleBundleMediaKind::screenshot) {
        throw Failure::unsupportedMediaOperation(u"Only screenshot assets can produce image thumbnails."_s);
    }
    const QString original = materializeOriginal(assetID, folder + u"/originals"_s, check);
    const int size = std::clamp(maximumPixelSize, 64, 2048);
    const QString path = folder + u'/' + VantleFileHash::hexDigest(assetID.toUtf8()) + u"-thumb-%1.png"_s.arg(size);
    if (Files::exists(path)) return path;

    const QByteArray png = thumbnail(original, size);
    try {
        writeOnce(path, [&png](OutputFile& file) { file.write(png); });
    } catch (const FileError&) {
        throw Failure::unsupportedMediaOperation(u"The screenshot thumbnail could not be written."_s);
    }
    return path;
}

void VantleBundleMaterializationSession::requireInspectedArchive(const StopCheck& check) const {
    if (archive_.file().identity() == inspection_.archiveIdentity && archive_.file().isUnchanged()) return;
    const QString digest = VantleFileHash::hexDigest(archive_.file(), check);
    if (digest != inspection_.archiveSHA256()) throw Failure::archiveChanged();
}
