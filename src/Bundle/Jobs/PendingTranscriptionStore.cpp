#include "Bundle/Jobs/PendingTranscriptionStore.h"

#include "Bundle/Jobs/StoreFile.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Models/Recovery/RecoveryCaptureSnapshot.h"
#include "Core/Models/Recovery/RecoveryStoreError.h"
#include "Core/Uuid.h"

#include <algorithm>

namespace {

constexpr qint64 maximumBytes = 32 << 20;
constexpr int knownVersion = 1;
constexpr JsonDates dates = JsonDates::secondsSince2001;

struct Manifest {
    int version = knownVersion;
    RecoveryCaptureSnapshot snapshot;

    void describe(JsonMembers& json) {
        json.member("version", version);
        json.member("snapshot", snapshot);
    }
};

void require(bool isSafe) {
    if (!isSafe) throw RecoveryStoreError(RecoveryStoreError::Kind::unsafePath);
}

void requireFile(const QString& path, bool mayBeMissing) {
    require(Paths::isResolved(path));
    const FileKind kind = Files::kind(path);
    if (kind == FileKind::missing) {
        if (mayBeMissing) return;
        throw FileError(FileError::Task::read, path, FileError::Kind::missing);
    }
    require(kind == FileKind::file);
}

}  // namespace

PendingTranscriptionStore::PendingTranscriptionStore(const QString& captureRoot) : root_(Paths::clean(captureRoot)) {}

void PendingTranscriptionStore::save(const CaptureSessionResult& capture, const QString& title) const {
    const std::scoped_lock lock(mutex_);
    const QString path = markerPath(capture);
    read(uuidText(capture.descriptor.id), true);  // what can't be read is not replaced
    const Manifest manifest{.snapshot = RecoveryCaptureSnapshot(capture, title, false)};
    StoreFile::write(path, writeJson(toJson(manifest, dates)), maximumBytes);
}

void PendingTranscriptionStore::finish(const QUuid& id) const {
    const std::scoped_lock lock(mutex_);
    if (read(uuidText(id), true)) Files::remove(markerPath(uuidText(id)));
}

void PendingTranscriptionStore::saveRunning(const CaptureSessionResult& soFar) const {
    const Manifest manifest{.snapshot = RecoveryCaptureSnapshot(soFar, {}, false)};
    StoreFile::write(runningPath(uuidText(soFar.descriptor.id)), writeJson(toJson(manifest, dates)), maximumBytes);
}

std::vector<CaptureSessionResult> PendingTranscriptionStore::recoverInterrupted() const {
    const std::scoped_lock lock(mutex_);
    std::vector<CaptureSessionResult> recovered;
    if (!Files::exists(root_)) return recovered;
    for (const FolderEntry& folder : Files::entries(root_)) {
        if (!uuidFromText(folder.path) || !Files::isFile(runningPath(folder.path))) continue;
        ignoringErrors([&] {
            // One that was stopped has a marker already, which knows more.
            Files::move(runningPath(folder.path), markerPath(folder.path));
            if (auto entry = read(folder.path, true)) recovered.push_back(std::move(entry->capture));
        });
    }
    return recovered;
}

PendingTranscriptionScan PendingTranscriptionStore::scan() const {
    const std::scoped_lock lock(mutex_);
    PendingTranscriptionScan scan;
    if (!Files::exists(root_)) return scan;
    require(Paths::isResolved(root_));
    for (const FolderEntry& folder : Files::entries(root_)) {
        if (!uuidFromText(folder.path)) continue;
        try {
            if (auto entry = read(folder.path, false)) scan.entries.push_back(std::move(*entry));
        } catch (const Error&) {
            ++scan.unreadableCount;
        }
    }
    std::ranges::stable_sort(scan.entries, {},
                             [](const PendingTranscriptionEntry& entry) { return entry.capture.descriptor.startedAt; });
    return scan;
}

PendingTranscriptionEntry PendingTranscriptionStore::entry(const QUuid& id, bool allowMissingAssets) const {
    const std::scoped_lock lock(mutex_);
    const QString folderName = uuidText(id);
    auto entry = read(folderName, allowMissingAssets);
    if (!entry) throw FileError(FileError::Task::read, markerPath(folderName), FileError::Kind::missing);
    return std::move(*entry);
}

QString PendingTranscriptionStore::markerPath(const QString& folderName) const {
    return root_ + u'/' + folderName + QStringLiteral("/pending-transcription.json");
}

QString PendingTranscriptionStore::runningPath(const QString& folderName) const {
    return root_ + u'/' + folderName + QStringLiteral("/running-recording.json");
}

QString PendingTranscriptionStore::markerPath(const CaptureSessionResult& capture) const {
    const QString path = markerPath(uuidText(capture.descriptor.id));
    require(Paths::clean(capture.workingDirectory) == Paths::parent(path));
    return path;
}

std::optional<PendingTranscriptionEntry> PendingTranscriptionStore::read(const QString& folderName,
                                                                         bool allowMissingAssets) const {
    const QString path = markerPath(folderName);
    const std::optional<QByteArray> content = StoreFile::read(path, maximumBytes);
    if (!content) return std::nullopt;
    const auto manifest = fromJson<Manifest>(*content, dates);
    const QUuid id = manifest.snapshot.descriptor.id;
    require(manifest.version == knownVersion && uuidText(id) == folderName);

    CaptureSessionResult capture = manifest.snapshot.capture(Paths::parent(path));
    const bool mayMissFiles = allowMissingAssets && capture.completeness == SessionCompleteness::partial;
    for (const CapturedAsset& asset : capture.assets) requireFile(asset.sourcePath, mayMissFiles);
    return PendingTranscriptionEntry{.id = id, .title = manifest.snapshot.nameDraft, .capture = std::move(capture)};
}
