#include "Bundle/Inspection/VantleBundleIntegrity.h"

#include "Bundle/Archive/BundleArchivePreflight.h"
#include "Bundle/Archive/ListedNames.h"
#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Bundle/AssetFolders.h"
#include "Core/Files/Paths.h"
#include "Core/Files/Sha256.h"
#include "Core/InParallel.h"
#include "Core/Text/Canonical.h"
#include "Core/Text/Utf8.h"

#include <algorithm>
#include <map>
#include <set>

using namespace Qt::StringLiterals;

namespace {

using Failure = VantleBundleInspectionError;

constexpr qsizetype digestSize = 64;
const QString checksumsName = u"checksums.sha256"_s;

bool isDigest(const QByteArray& text) {
    const auto isHexDigit = [](char digit) { return QByteArrayView("0123456789abcdefABCDEF").contains(digit); };
    return text.size() == digestSize && std::ranges::all_of(text, isHexDigit);
}

/// Lines as `sha256sum` writes them: a digest, two blanks and the path.
std::map<QString, QByteArray, Text::Less> declaredDigests(const QByteArray& checksums, const StopCheck& check) {
    if (!Text::fromUtf8(checksums)) throw Failure::checksumInventoryInvalid(u"checksums.sha256 is not UTF-8"_s);
    const QByteArray separator = "  ";
    std::map<QString, QByteArray, Text::Less> digests;
    for (const QByteArray& line : checksums.split('\n')) {
        check();
        if (line.isEmpty()) continue;
        if (line.size() <= digestSize + separator.size()) {
            throw Failure::checksumInventoryInvalid(u"Malformed checksum line"_s);
        }
        const QByteArray digest = line.first(digestSize);
        const std::optional<QString> path = Text::fromUtf8(line.sliced(digestSize + separator.size()));
        if (!isDigest(digest) || line.sliced(digestSize, separator.size()) != separator || !path ||
            !digests.emplace(*path, digest.toLower()).second) {
            throw Failure::checksumInventoryInvalid(u"Malformed or duplicate checksum line"_s);
        }
    }
    return digests;
}

QString list(const std::vector<QString>& names) { return listedNames(names, u"\"\\"); }

/// Each file but checksums.sha256 itself must have its digest, and each digest its file.
void validateNames(const std::map<QString, QByteArray, Text::Less>& digests, const VantleArchiveIO& archive) {
    std::vector<QString> missing;
    std::ranges::copy_if(archive.entryNames(), std::back_inserter(missing),
                         [&](const QString& name) { return name != checksumsName && !digests.contains(name); });
    std::ranges::sort(missing, Text::Less());
    std::vector<QString> unexpected;
    for (const auto& [name, digest] : digests) {
        if (name == checksumsName || !archive.contains(name)) unexpected.push_back(name);
    }
    if (missing.empty() && unexpected.empty()) return;
    throw Failure::checksumInventoryInvalid(u"entry mismatch; missing="_s + list(missing) + u", unexpected="_s +
                                            list(unexpected));
}

}  // namespace

VantleBundleIntegrityStatus VantleBundleIntegrity::verifyChecksums(const VantleArchiveIO& archive,
                                                                   const StopCheck& check) {
    if (!archive.contains(checksumsName)) return VantleBundleIntegrityStatus::notDeclared;
    const auto digests =
        declaredDigests(archive.readEntry(checksumsName, VantleArchiveIO::largestDocument, check), check);
    validateNames(digests, archive);

    // In the order of their names, so that it is always the same file that is named first.
    const std::vector<std::pair<QString, QByteArray>> files(digests.begin(), digests.end());
    const auto limit = static_cast<qint64>(BundleArchivePreflight::Limits().maximumEntryUncompressedBytes);
    inParallel(files.size(), [&](std::size_t index) {
        const auto& [name, digest] = files[index];
        Sha256 hash;
        archive.readPieces(name, limit, [&hash](QByteArrayView piece) { hash.add(piece); }, check);
        if (hash.digest().toHex() != digest) throw Failure::checksumMismatch(name);
    });
    return VantleBundleIntegrityStatus::verified;
}

void VantleBundleIntegrity::validateAssetInventory(const std::vector<AssetRecord>& assets,
                                                   const VantleArchiveIO& archive) {
    std::set<QString, Text::Less> ids;
    std::set<QString, Text::Less> paths;
    for (const AssetRecord& asset : assets) {
        const QString& path = asset.relativePath;
        if (asset.id.isEmpty() || !ids.insert(asset.id).second) throw Failure::duplicateAssetID(asset.id);
        if (!Paths::isEntryPath(path) || !isInAssetFolder(path)) throw Failure::invalidAssetRelativePath(path);
        if (!paths.insert(path).second) throw Failure::duplicateAssetRelativePath(path);

        const bool isPresent = asset.status == AssetRecord::Status::present;
        if (archive.contains(path) != isPresent) throw Failure::inconsistentAssetEntry(path, asset.status);
        if (isPresent && (asset.byteSize < 0 || !isDigest(asset.sha256.toUtf8()))) {
            throw Failure::invalidBundle(u"Present asset "_s + asset.id +
                                         u" has invalid byte-size or SHA-256 metadata."_s);
        }
    }

    std::vector<QString> undeclared;
    std::ranges::copy_if(archive.entryNames(), std::back_inserter(undeclared),
                         [&](const QString& name) { return name.startsWith(u"assets/") && !paths.contains(name); });
    if (undeclared.empty()) return;
    std::ranges::sort(undeclared, Text::Less());
    throw Failure::invalidBundle(u"Asset entry inventory mismatch; undeclared=%1, missing=[]"_s.arg(list(undeclared)));
}
