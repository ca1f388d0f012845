#include "Bundle/Jobs/PendingTranscriptionStore.h"

#include "Bundle/Jobs/StoreFile.h"
#include "Bundle/Trash/RecoveryCaptureSnapshot.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Json/JsonRecord.h"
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

/// A disk in trouble may hide a file from a question for its name, but not from the folder's list.
void requireNoMarker(const QString& folder) {
    for (const FolderEntry& entry : Files::entries(folder)) {
        const QString path = folder + u'/' + entry.path;
        require(path != RecordingPlaces::runningMarker(folder) && path != RecordingPlaces::waitingMarker(folder));
    }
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

PendingTranscriptionStore::PendingTranscriptionStore(RecordingPlaces places) : places_(std::move(places)) {}

void PendingTranscriptionStore::save(const CaptureSessionResult& capture, const QString& title) const {
    const std::scoped_lock lock(mutex_);
    const QString folder = places_.captureFolder(capture.descriptor.id);
    require(Paths::clean(capture.workingDirectory) == folder);
    read(capture.descriptor.id, folder);  // what can't be read is not replaced
    const Manifest manifest{.snapshot = RecoveryCaptureSnapshot(capture, title, false)};
    StoreFile::write(RecordingPlaces::waitingMarker(folder), writeJson(toJson(manifest, dates)), maximumBytes);
}

void PendingTranscriptionStore::finish(const QUuid& id) const {
    const std::scoped_lock lock(mutex_);
    const QString folder = places_.captureFolder(id);
    if (read(id, folder)) Files::remove(RecordingPlaces::waitingMarker(folder));
}

void PendingTranscriptionStore::saveRunning(const CaptureSessionResult& soFar) const {
    const Manifest manifest{.snapshot = RecoveryCaptureSnapshot(soFar, {}, false)};
    const QString folder = places_.captureFolder(soFar.descriptor.id);
    StoreFile::write(RecordingPlaces::runningMarker(folder), writeJson(toJson(manifest, dates)), maximumBytes);
}

std::vector<CaptureSessionResult> PendingTranscriptionStore::recoverInterrupted(const std::set<QUuid>& inHand) const {
    const std::scoped_lock lock(mutex_);
    std::vector<CaptureSessionResult> recovered;
    for (const QUuid& id : places_.all()) {
        const auto [stage, folder] = places_.find(id);
        ignoringErrors([&] {
            if (stage == RecordingStage::beginning && !inHand.contains(id)) {
                requireNoMarker(folder);
                Files::removeFolder(folder, places_.captures());
            } else if (stage == RecordingStage::preserved && !inHand.contains(id)) {
                Files::move(folder, places_.captureFolder(id));  // nobody would find it there without its job
            } else if (stage == RecordingStage::running) {
                Files::move(RecordingPlaces::runningMarker(folder), RecordingPlaces::waitingMarker(folder));
                if (auto entry = read(id, folder)) recovered.push_back(std::move(entry->capture));
            }
        });
    }
    return recovered;
}

PendingTranscriptionScan PendingTranscriptionStore::scan() const {
    const std::scoped_lock lock(mutex_);
    PendingTranscriptionScan scan;
    const QString& captures = places_.captures();
    if (!Files::exists(captures)) return scan;
    require(Paths::isResolved(captures));
    for (const FolderEntry& folder : Files::entries(captures)) {
        const auto id = uuidFromText(folder.path);
        if (!id) continue;
        try {
            if (auto entry = read(*id, captures + u'/' + folder.path)) scan.entries.push_back(std::move(*entry));
        } catch (const Error&) {
            ++scan.unreadableCount;
        }
    }
    std::ranges::stable_sort(scan.entries, {},
                             [](const PendingTranscriptionEntry& entry) { return entry.capture.descriptor.startedAt; });
    return scan;
}

PendingTranscriptionEntry PendingTranscriptionStore::entry(const QUuid& id) const {
    const std::scoped_lock lock(mutex_);
    const QString folder = places_.find(id).folder;
    auto entry = folder.isEmpty() ? std::nullopt : read(id, folder);
    if (!entry) throw FileError(FileError::Task::read, places_.captureFolder(id), FileError::Kind::missing);
    return std::move(*entry);
}

std::optional<PendingTranscriptionEntry> PendingTranscriptionStore::read(const QUuid& id, const QString& folder) const {
    const std::optional<QByteArray> content = StoreFile::read(RecordingPlaces::waitingMarker(folder), maximumBytes);
    if (!content) return std::nullopt;
    const auto manifest = fromJson<Manifest>(*content, dates);
    const bool isInPlace = folder == places_.captureFolder(id) || folder == places_.preservedFolder(id);
    require(manifest.version == knownVersion && manifest.snapshot.descriptor.id == id && isInPlace);

    CaptureSessionResult capture = manifest.snapshot.capture(folder);
    const bool mayMissFiles = capture.completeness == SessionCompleteness::partial;
    for (const CapturedAsset& asset : capture.assets) requireFile(asset.sourcePath, mayMissFiles);
    return PendingTranscriptionEntry{.id = id, .title = manifest.snapshot.nameDraft, .capture = std::move(capture)};
}
