#include "Bundle/Trash/RecoveryManifest.h"

#include "Bundle/Jobs/RecordingLosses.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Paths.h"
#include "Core/Json/JsonRecord.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

using Kind = RecoveryStoreError::Kind;

void require(bool isRight, Kind failure = Kind::invalidManifest) {
    if (!isRight) throw RecoveryStoreError(failure);
}

std::set<QString> pathsOf(const std::vector<RecoveryFileRecord>& files) {
    std::set<QString> paths;
    for (const RecoveryFileRecord& file : files) paths.insert(file.relativePath);
    return paths;
}

bool haveAcceptableSizes(const std::vector<RecoveryFileRecord>& files) {
    qint64 left = RecoveryManifest::maximumBytes;
    return std::ranges::all_of(files, [&left](const RecoveryFileRecord& file) {
        if (file.byteSize < 0 || file.byteSize > left) return false;
        left -= file.byteSize;
        return true;
    });
}

template <typename Element>
bool haveEntryPaths(const std::vector<Element>& elements) {
    return std::ranges::all_of(elements, &Paths::isEntryPath, &Element::relativePath);
}

}  // namespace

void RecoveryManifest::describeRecording(CaptureSessionResult recording, const QString& nameDraft,
                                         bool wasRerecording) {
    const std::set<QString> paths = pathsOf(files);
    const bool wasComplete = recording.completeness == SessionCompleteness::complete;
    const auto missing = std::erase_if(recording.assets, [&](const CapturedAsset& asset) {
        const bool isThere = paths.contains(contentFolder() + u'/' + asset.relativePath);
        if (!isThere && wasComplete) recording.failureReasons.push_back(RecordingLosses::file(asset));
        return !isThere;
    });
    if (missing > 0) {
        recording.completeness = SessionCompleteness::partial;
        if (recording.audioPath && !Files::exists(*recording.audioPath)) recording.audioPath.reset();
    }
    capture = RecoveryCaptureSnapshot(recording, nameDraft, wasRerecording);
}

RecoveryEntrySummary RecoveryManifest::summary() const {
    RecoveryEntrySummary summary{.id = id,
                                 .kind = kind,
                                 .title = title,
                                 .discardedAt = discardedAt,
                                 .expiresAt = expiresAt,
                                 .originalCreatedAt = originalCreatedAt,
                                 .durationMs = durationMs};
    for (const RecoveryFileRecord& file : files) summary.byteSize += file.byteSize;
    if (workBundle) summary.version = workBundle->record.revisionNumber.value_or(1);
    return summary;
}

QString RecoveryManifest::contentFolder() const {
    return kind == RecoveryEntryKind::deletedWorkBundle ? u"work-bundle"_s : u"raw-evidence"_s;
}

void RecoveryManifest::validate(const QUuid& folderID) const {
    require(version == 1 && id == folderID);
    require(expiresAt > discardedAt);  // by how much was decided when it was made
    require(files.size() <= maximumFileCount && pathsOf(files).size() == files.size());
    require(haveAcceptableSizes(files));
    require(haveEntryPaths(files), Kind::unsafePath);
    if (kind == RecoveryEntryKind::deletedWorkBundle) {
        require(describesWorkBundle());
    } else {
        require(describesRecording());
        require(haveEntryPaths(capture->assets), Kind::unsafePath);
    }
}

bool RecoveryManifest::describesWorkBundle() const {
    if (!workBundle || capture || files.size() != 1) return false;
    const VantleTaskRecord& record = workBundle->record;
    return record.zipFileName == VantleTaskRecord::archiveName(record.id) &&
           files.front().relativePath == contentFolder() + u'/' + record.zipFileName &&
           files.front().sha256 == workBundle->archiveSHA256;
}

bool RecoveryManifest::describesRecording() const {
    if (!capture || workBundle || state != State::ready) return false;
    const QString folder = contentFolder() + u'/';
    const std::set<QString> paths = pathsOf(files);
    if (!std::ranges::all_of(paths, [&](const QString& path) { return path.startsWith(folder); })) return false;

    std::set<QString> assetPaths;
    for (const auto& asset : capture->assets) {
        if (!paths.contains(folder + asset.relativePath) || !assetPaths.insert(asset.relativePath).second) return false;
    }
    return !capture->audioRelativePath || paths.contains(folder + *capture->audioRelativePath);
}

void RecoveryManifest::describe(JsonMembers& json) {
    json.member("version", version);
    json.member("id", id);
    json.member("kind", kind);
    json.member("state", state);
    json.title("title", title);
    json.member("discardedAt", discardedAt);
    json.member("expiresAt", expiresAt);
    json.member("originalCreatedAt", originalCreatedAt);
    json.member("durationMs", durationMs);
    json.member("files", files);
    json.member("capture", capture);
    json.member("workBundle", workBundle);
}

void RecoveryFileRecord::describe(JsonMembers& json) {
    json.member("relativePath", relativePath);
    json.member("byteSize", byteSize);
    json.member("sha256", sha256);
}
