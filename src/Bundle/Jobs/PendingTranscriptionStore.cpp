#include "Bundle/Jobs/PendingTranscriptionStore.h"

#include "Bundle/Jobs/RecordingLosses.h"
#include "Bundle/Jobs/StoreFile.h"
#include "Bundle/Trash/RecoveryCaptureSnapshot.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Models/Session/AssetRecord.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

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

/// Whether a file of the recording is there, and a picture is more than its name. Anything but a file in its place is
/// unsafe.
bool isThere(const CapturedAsset& asset) {
    require(Paths::isResolved(asset.sourcePath));
    const FileKind kind = Files::kind(asset.sourcePath);
    require(kind == FileKind::file || kind == FileKind::missing);
    const std::optional<FileIdentity> file = Files::identity(asset.sourcePath);
    return file && !AssetRecord::isEmptyPicture(asset.mimeType, file->byteSize);
}

/// Nothing when there is no such file.
std::optional<Manifest> readManifest(const QString& marker) {
    const std::optional<QByteArray> content = StoreFile::read(marker, maximumBytes);
    return content ? std::optional(fromJson<Manifest>(*content, dates)) : std::nullopt;
}

bool isReadable(const QString& marker) {
    try {
        readManifest(marker);
        return true;
    } catch (const JsonError&) {
        return false;
    }
}

/// The record is as old as the last time it was kept; the narration was written until the process ended.
void lengthenByNarration(const QString& folder) {
    const QString running = RecordingPlaces::runningMarker(folder);
    std::optional<Manifest> manifest = readManifest(running);
    if (!manifest) return;
    const std::optional<QString> narration = manifest->snapshot.capture(folder).audioPath;
    const std::optional<Date> kept = Files::modificationDate(running);
    const std::optional<Date> heard = narration ? Files::modificationDate(*narration) : std::nullopt;
    std::optional<Date>& end = manifest->snapshot.descriptor.endedAt;
    if (!end || !kept || !heard || *heard <= *kept) return;
    *end += *heard - *kept;
    StoreFile::write(running, writeJson(toJson(*manifest, dates)), maximumBytes);
}

/// The new record is whole before the old one gives way, if there is one.
void replaceRecord(const QUuid& id, const QString& folder, const QString& speechLocale) {
    const QString running = RecordingPlaces::runningMarker(folder);
    std::optional<Manifest> manifest;
    if (isReadable(running)) manifest = readManifest(running);
    if (manifest) {
        auto& reasons = manifest->snapshot.failureReasons;
        if (!reasons.empty()) reasons.pop_back();  // that it was cut off, which would hold if it had no later record
        manifest->snapshot.stopReason = CaptureStopReason::user;
    } else {
        manifest = {.snapshot = {RecordingLosses::withoutRecord(id, folder, speechLocale), {}, false}};
    }
    manifest->snapshot.failureReasons.push_back(RecordingLosses::record());
    StoreFile::write(running, writeJson(toJson(*manifest, dates)), maximumBytes);

    const QString waiting = RecordingPlaces::waitingMarker(folder);
    if (Files::exists(waiting)) {
        Files::move(waiting, folder + u"/damaged record %1.json"_s.arg(uuidText(QUuid::createUuid()).first(8)));
    }
    Files::move(running, waiting);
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

std::vector<CaptureSessionResult> PendingTranscriptionStore::recoverInterrupted(const std::set<QUuid>& inHand,
                                                                                const QString& speechLocale) const {
    const std::scoped_lock lock(mutex_);
    std::vector<CaptureSessionResult> recovered;
    for (const QUuid& id : places_.all()) {
        ignoringErrors([&] {
            if (auto capture = recover(id, inHand.contains(id), speechLocale)) recovered.push_back(std::move(*capture));
        });
    }
    return recovered;
}

std::optional<CaptureSessionResult> PendingTranscriptionStore::recover(const QUuid& id, bool isInHand,
                                                                       const QString& speechLocale) const {
    RecordingPlace place = places_.find(id);
    if (place.stage == RecordingStage::preserved && !isInHand) {
        Files::ensureFolder(places_.captures());
        Files::move(place.folder, places_.captureFolder(id));  // nobody would find it there without its job
        place = places_.find(id);
    }
    const auto& [stage, folder] = place;
    if (stage == RecordingStage::beginning) {
        if (isInHand) return std::nullopt;
        requireNoMarker(folder);
        if (!RecordingLosses::isWorthKeeping(folder)) {
            Files::removeFolder(folder, places_.captures());
            return std::nullopt;
        }
    }
    const bool wasRunning = stage == RecordingStage::running;
    if (wasRunning) {
        ignoringErrors([&] { lengthenByNarration(folder); });
        Files::move(RecordingPlaces::runningMarker(folder), RecordingPlaces::waitingMarker(folder));
    }
    const bool isLost = stage == RecordingStage::beginning || !isReadable(RecordingPlaces::waitingMarker(folder));
    if (isLost) replaceRecord(id, folder, speechLocale);
    if (!wasRunning && !isLost) return std::nullopt;
    auto entry = read(id, folder);
    return entry ? std::optional(std::move(entry->capture)) : std::nullopt;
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

std::optional<RecoveryCaptureSnapshot> PendingTranscriptionStore::snapshotIn(const QString& folder) {
    for (const QString& marker : {RecordingPlaces::waitingMarker(folder), RecordingPlaces::runningMarker(folder)}) {
        std::optional<Manifest> manifest;
        ignoringErrors([&] { manifest = readManifest(marker); });
        if (manifest && manifest->version == knownVersion) return std::move(manifest->snapshot);
    }
    return std::nullopt;
}

PendingTranscriptionEntry PendingTranscriptionStore::entry(const QUuid& id) const {
    const std::scoped_lock lock(mutex_);
    const QString folder = places_.find(id).folder;
    auto entry = folder.isEmpty() ? std::nullopt : read(id, folder);
    if (!entry) throw FileError(FileError::Task::read, places_.captureFolder(id), FileError::Kind::missing);
    return std::move(*entry);
}

std::optional<PendingTranscriptionEntry> PendingTranscriptionStore::read(const QUuid& id, const QString& folder) const {
    const std::optional<Manifest> manifest = readManifest(RecordingPlaces::waitingMarker(folder));
    if (!manifest) return std::nullopt;
    const bool isInPlace = folder == places_.captureFolder(id) || folder == places_.preservedFolder(id);
    require(manifest->version == knownVersion && manifest->snapshot.descriptor.id == id && isInPlace);

    CaptureSessionResult capture = manifest->snapshot.capture(folder);
    const bool wasComplete = capture.completeness == SessionCompleteness::complete;
    for (const CapturedAsset& asset : capture.assets) {
        if (isThere(asset) || !wasComplete) continue;
        capture.completeness = SessionCompleteness::partial;
        capture.failureReasons.push_back(RecordingLosses::file(asset));
    }
    return PendingTranscriptionEntry{.id = id, .title = manifest->snapshot.nameDraft, .capture = std::move(capture)};
}
