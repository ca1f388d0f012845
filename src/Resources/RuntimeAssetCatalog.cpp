#include "Resources/RuntimeAssetCatalog.h"

#include "Core/Files/InputFile.h"
#include "Core/Files/Paths.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Resources/AssetServer.h"

#include <QCoreApplication>
#include <QUrl>

#include <algorithm>
#include <set>

namespace {

constexpr qint64 largestDownload = 799'999'999;
constexpr qint64 largestCatalog = 16'000'000;

/// Looks at the text itself: a parsed address hides upper-case letters and an empty user name.
bool isOnServer(QStringView url, const QString& host) {
    const QString server = QStringLiteral("https://") + host;
    if (!url.startsWith(server)) return false;
    QStringView rest = url.mid(server.size());
    if (rest.startsWith(u':')) {
        const auto isDigit = [](QChar character) { return character >= u'0' && character <= u'9'; };
        rest = rest.mid(1);
        rest = rest.mid(std::ranges::find_if_not(rest, isDigit) - rest.begin());
    }
    return rest.startsWith(u"/resources/");
}

bool isValid(const RuntimeAsset::File& file) {
    return Paths::isEntryPath(file.path) && file.bytes >= 1 && file.sha256.size() == 64;
}

bool isValid(const RuntimeAsset& asset, const QString& host) {
    std::set<QString> paths;
    for (const RuntimeAsset::File& file : asset.files) paths.insert(file.path);
    return isOnServer(asset.url, host) && asset.bytes >= 1 && asset.bytes <= largestDownload &&
           asset.sha256.size() == 64 && (asset.kind == u"file" || asset.kind == u"zip") && !asset.files.empty() &&
           paths.size() == asset.files.size() &&
           std::ranges::all_of(asset.files, [](const RuntimeAsset::File& file) { return isValid(file); });
}

}  // namespace

RuntimeAssetCatalog RuntimeAssetCatalog::bundled() {
    const InputFile file(QCoreApplication::applicationDirPath() + QStringLiteral("/RuntimeAssets/catalog.json"));
    auto catalog = fromJson<RuntimeAssetCatalog>(file.readAll(largestCatalog));
    catalog.validate(assetServer());
    return catalog;
}

void RuntimeAssetCatalog::validate(const QString& host) const {
    const bool isValidCatalog =
        schemaVersion == 1 && assets.size() == 2 && find(u"whisper") && find(u"irvessa") && !host.isEmpty() &&
        std::ranges::all_of(assets, [&](const RuntimeAsset& asset) { return isValid(asset, host); });
    if (!isValidCatalog) throw RuntimeAssetError(RuntimeAssetError::Kind::invalidCatalog);
}

const RuntimeAsset* RuntimeAssetCatalog::find(QStringView id) const {
    const auto found = std::ranges::find(assets, id, &RuntimeAsset::id);
    return found == assets.end() ? nullptr : &*found;
}

void RuntimeAssetCatalog::describe(JsonMembers& json) {
    json.member("schemaVersion", schemaVersion);
    json.member("assets", assets);
}

void RuntimeAsset::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("url", url);
    if (json.isReading() && !QUrl(url, QUrl::StrictMode).isValid()) {
        JsonCoding::failMember("url", QStringLiteral("must be an address"));
    }
    json.member("bytes", bytes);
    json.member("sha256", sha256);
    json.member("kind", kind);
    json.member("files", files);
}

void RuntimeAsset::File::describe(JsonMembers& json) {
    json.member("path", path);
    json.member("bytes", bytes);
    json.member("sha256", sha256);
}
