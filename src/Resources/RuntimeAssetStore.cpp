#include "Resources/RuntimeAssetStore.h"

#include "Core/Async/Background.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Core/Saturating.h"
#include "Core/Uuid.h"
#include "Resources/RuntimeAssetFiles.h"
#include "Resources/RuntimeAssetTransfer.h"

#include <QStorageInfo>

#include <algorithm>

namespace {

using Kind = RuntimeAssetError::Kind;

const QString staging = QStringLiteral(".install-");
const QString replaced = QStringLiteral(".invalid-");

/// Tells the versions of an asset apart.
QString nameOf(const RuntimeAsset& asset) {
    const auto isHexadecimal = [](QChar character) {
        return (character >= u'0' && character <= u'9') || (character >= u'a' && character <= u'f');
    };
    if (asset.sha256.size() != 64 || !std::ranges::all_of(asset.sha256, isHexadecimal)) {
        throw RuntimeAssetError(Kind::corrupt);
    }
    return asset.id + u'-' + asset.sha256.left(16);
}

qint64 neededBytes(const RuntimeAsset& asset) {
    constexpr qint64 reserve = 50'000'000;
    qint64 bytes = saturatingAdd(asset.bytes, reserve);
    for (const RuntimeAsset::File& file : asset.files) bytes = saturatingAdd(bytes, file.bytes);
    return bytes;
}

QString newPath(const QString& root, const QString& beginning) {
    return root + u'/' + beginning + uuidText(QUuid::createUuid());
}

/// What was replaced, and what a killed process has left.
void removeLeftovers(const QString& root) {
    for (const FolderEntry& entry : Files::entries(root)) {
        if (!entry.path.startsWith(staging) && !entry.path.startsWith(replaced)) continue;
        ignoringErrors([&] { Files::removeFolder(root + u'/' + entry.path, root); });
    }
}

}  // namespace

qint64 RuntimeAssetStore::availableCapacity(const QString& folder) {
    return std::max<qint64>(QStorageInfo(folder).bytesAvailable(), 0);
}

RuntimeAssetStore::RuntimeAssetStore(Clock& clock, LLMHTTPTransport& network, QString root,
                                     RuntimeAssetLocations& locations, CapacityProbe capacityProbe)
    : clock_(clock),
      network_(network),
      root_(std::move(root)),
      locations_(locations),
      capacityProbe_(std::move(capacityProbe)) {}

Async<std::optional<QString>> RuntimeAssetStore::existing(RuntimeAsset asset) {
    const auto find = [asset, root = root_](const std::stop_token& stop) {
        const QString folder = root + u'/' + nameOf(asset);
        RuntimeAssetFiles::checkFolder(folder, asset, stop);
        return folder;
    };
    AsyncResult<QString> folder = co_await inBackground(find).result();
    if (folder.error()) {
        locations_.remove(asset.id);
        co_return std::nullopt;
    }
    const QString path = folder.take();
    locations_.add(asset.id, path);
    co_return path;
}

Async<QString> RuntimeAssetStore::install(RuntimeAsset asset, RuntimeAssetProgress progress) {
    const QString folder = root_ + u'/' + nameOf(asset);
    RuntimeAssetFiles::refuseLinks(root_);
    Files::ensurePrivateFolder(root_);
    if (const auto installed = co_await existing(asset)) co_return *installed;
    if (capacityProbe_(root_) < neededBytes(asset)) throw RuntimeAssetError(Kind::insufficientSpace);

    const QString download = root_ + QStringLiteral("/.") + nameOf(asset) + QStringLiteral(".resume");
    RuntimeAssetTransfer transfer(clock_, network_, asset, download, progress);
    co_await transfer.download();

    progress(std::nullopt);
    const auto unpack = [asset, download, root = root_](const std::stop_token& stop) {
        auto unpacked = std::make_unique<ScratchFolder>(newPath(root, staging));
        RuntimeAssetFiles::unpack(download, asset, unpacked->path(), stop);
        return unpacked;
    };
    auto result = co_await inBackground(unpack).result();
    // Unpacked, or damaged: then the next attempt needs another.
    ignoringErrors([&] { Files::remove(download); });
    const std::unique_ptr<ScratchFolder> unpacked = result.take();
    if (Files::exists(folder)) Files::move(folder, newPath(root_, replaced));
    unpacked->keepAs(folder);
    locations_.add(asset.id, folder);
    co_await inBackground([root = root_](const std::stop_token&) { removeLeftovers(root); });
    co_return folder;
}
