#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Inspection/VantleBundleMaterializationSession.h"
#include "Bundle/Jobs/RecordingLosses.h"
#include "Bundle/Trash/RecoveryInventory.h"
#include "Bundle/Trash/RecoveryPaths.h"
#include "Bundle/Trash/RecoveryStore.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/Copy.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Uuid.h"

#include <QScopeGuard>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Kind = RecoveryStoreError::Kind;

QString sessionFolder(const QUuid& sessionID, const QString& captureRoot) {
    return Paths::clean(captureRoot) + u'/' + uuidText(sessionID);
}

/// True when a folder certainly holds the files of the entry.
bool isSurelyContent(const QString& folder, const RecoveryManifest& manifest) {
    bool isContent = false;
    ignoringErrors([&] { isContent = RecoveryInventory::isContent(folder, manifest); });
    return isContent;
}

/// In one step, as half a recording would wait for its name again. It stays on its disk, which may not be the trash's.
void removeSession(const QString& session) {
    const QString removed = Paths::unfinished(session);
    Files::move(session, removed);
    ignoringErrors([&] { Files::removeFolder(removed, Paths::parent(session)); });
}

void copyBack(const RecoveryManifest& manifest, const QString& entryFolder, const QString& target) {
    const ScratchFolder temporary(Paths::unfinished(target));
    const QString copy = temporary.path() + u'/' + manifest.contentFolder();
    Files::copyFolder(entryFolder + u'/' + manifest.contentFolder(), copy);
    if (!RecoveryInventory::isContent(copy, manifest)) throw RecoveryStoreError(Kind::changedEvidence);
    Files::move(copy, target);
}

/// True when the work bundle lists every file of the recording with the same content.
bool listsAssets(const VantleBundleInspection& bundle, const RecoveryManifest& manifest) {
    std::map<QString, const RecoveryFileRecord*> files;
    for (const RecoveryFileRecord& file : manifest.files) files[file.relativePath] = &file;
    std::map<QString, const AssetRecord*> records;
    for (const AssetRecord& record : bundle.assetRecords) records[record.id] = &record;

    return std::ranges::all_of(manifest.capture->assets, [&](const RecoveryCaptureSnapshot::Asset& asset) {
        const RecoveryFileRecord* const file = files[manifest.contentFolder() + u'/' + asset.relativePath];
        const AssetRecord* const record = records[asset.id];
        return file && record && record->status == AssetRecord::Status::present && record->byteSize == file->byteSize &&
               record->sha256.toLower() == file->sha256.toLower();
    });
}

/// Takes every file of the recording out of the work bundle, which fails when it is not what the bundle lists.
void extractAssets(const VantleBundleInspection& inspection, const RecoveryCaptureSnapshot& capture,
                   const QString& temporaryFolder, const StopCheck& check) {
    const ScratchFolder folder(temporaryFolder + u"/Pemble-Recovery-Verify-"_s + uuidText(QUuid::createUuid()));
    const VantleBundleMaterializationSession bundle(inspection);
    for (const RecoveryCaptureSnapshot::Asset& asset : capture.assets) {
        check();
        Files::remove(bundle.materializeOriginal(asset.id, folder.path(), check));
    }
    bundle.requireInspectedArchive(check);
}

}  // namespace

RecoveryEntrySummary RecoveryStore::archiveCapture(const CaptureSessionResult& capture, const QString& nameDraft,
                                                   bool wasRerecording, const QString& allowedCaptureRoot,
                                                   const QString& title, Date now) {
    const std::scoped_lock lock(mutex_);
    const QString session = sessionFolder(capture.descriptor.id, allowedCaptureRoot);
    RecoveryPaths::requireFolderDirectlyIn(session, allowedCaptureRoot);
    if (Paths::clean(capture.workingDirectory) != session || Paths::isInside(allowedCaptureRoot, entries_.folder()) ||
        Paths::isInside(entries_.folder(), allowedCaptureRoot)) {
        throw RecoveryStoreError(Kind::unsafePath);
    }

    RecoveryManifest manifest{.id = QUuid::createUuid(),
                              .kind = RecoveryEntryKind::discardedRecording,
                              .state = RecoveryManifest::State::ready,
                              .title = title,
                              .discardedAt = now,
                              .expiresAt = now + retention,
                              .originalCreatedAt = capture.descriptor.startedAt,
                              .durationMs = std::max<qint64>(capture.descriptor.durationMilliseconds().value_or(0), 0)};
    manifest.files = RecoveryInventory::of(session, manifest.contentFolder());
    manifest.describeRecording(capture, nameDraft, wasRerecording);

    ScratchFolder staged = entries_.stage();
    const QString copy = staged.path() + u'/' + manifest.contentFolder();
    Files::linkOrCopyFolder(session, copy);
    if (!RecoveryInventory::isContent(copy, manifest)) throw RecoveryStoreError(Kind::changedEvidence);
    entries_.add(manifest, staged);
    ignoringErrors([&] { removeSession(session); });
    return manifest.summary();
}

void RecoveryStore::deleteCapture(const QUuid& sessionID, const QString& allowedCaptureRoot,
                                  const std::optional<QUuid>& entryID) {
    const QString session = sessionFolder(sessionID, allowedCaptureRoot);
    RecoveryPaths::requireFolderDirectlyIn(session, allowedCaptureRoot);
    removeSession(session);
    if (entryID) ignoringErrors([&] { consumeRestoredCapture(*entryID); });
}

void RecoveryStore::finishArchiving(const QString& captureRoot) {
    const std::scoped_lock lock(mutex_);
    if (Files::isFolder(captureRoot)) Files::removeUnfinished(captureRoot);
    for (const RecoveryEntryHead& head : entries_.all()) {
        if (!head.sessionID || inUse_.contains(head.summary.id)) continue;
        const QString session = sessionFolder(*head.sessionID, captureRoot);
        // One that is younger than the entry was restored from it, and the user may still want it.
        const std::optional<Date> changedAt = Files::modificationDate(session);
        if (!changedAt || *changedAt > head.summary.discardedAt) continue;
        ignoringErrors([&] {
            const RecoveryManifest manifest = entries_.read(head.summary.id);
            if (!isSurelyContent(session, manifest)) return;
            entries_.verifyFiles(manifest);
            removeSession(session);
        });
    }
}

std::map<QUuid, QUuid> RecoveryStore::holdRestored(const std::set<QUuid>& sessionIDs) {
    const std::scoped_lock lock(mutex_);
    std::map<QUuid, QUuid> held;
    for (const RecoveryEntryHead& head : entries_.all()) {
        if (!head.sessionID || !sessionIDs.contains(*head.sessionID)) continue;
        if (held.emplace(*head.sessionID, head.summary.id).second) inUse_.insert(head.summary.id);
    }
    return held;
}

RestoredRecoveryCapture RecoveryStore::restoreCapture(const QUuid& id, const QString& captureRoot, Date now) {
    const std::scoped_lock lock(mutex_);
    const RecoveryManifest manifest = readyManifest(id, now);
    if (!manifest.capture) throw RecoveryStoreError(Kind::invalidManifest);
    entries_.verifyFiles(manifest);
    RecoveryPaths::ensureFolder(captureRoot);
    const QString session = sessionFolder(manifest.capture->descriptor.id, captureRoot);
    if (Paths::isInside(session, entries_.folder())) throw RecoveryStoreError(Kind::alreadyExists);
    if (!Files::exists(session)) {
        copyBack(manifest, entries_.path(id), session);
    } else if (!isSurelyContent(session, manifest)) {
        throw RecoveryStoreError(Kind::alreadyExists);
    }
    RestoredRecoveryCapture restored{manifest.capture->capture(session), manifest.capture->nameDraft};
    inUse_.insert(id);
    return restored;
}

bool RecoveryStore::consumeRestoredCapture(const QUuid& id, const QString& savedBundlePath,
                                           const QUuid& expectedBundleID, const StopCheck& check) {
    const auto releaseAtEnd = qScopeGuard([this, id] { release(id); });
    std::unique_lock lock(mutex_);
    const RecoveryManifest manifest = restoredManifest(id);
    lock.unlock();

    const VantleBundleInspection bundle = VantleBundleInspector(temporaryFolder_).inspect(savedBundlePath, check);
    if (bundle.manifest.bundleID != expectedBundleID ||
        bundle.integrityStatus != VantleBundleIntegrityStatus::verified || !listsAssets(bundle, manifest)) {
        return false;
    }
    extractAssets(bundle, *manifest.capture, temporaryFolder_, check);

    lock.lock();
    if (restoredManifest(id).files != manifest.files) throw RecoveryStoreError(Kind::changedEvidence);
    entries_.remove(id);
    return true;
}

void RecoveryStore::consumeRestoredCapture(const QUuid& id) {
    const auto releaseAtEnd = qScopeGuard([this, id] { release(id); });
    const std::scoped_lock lock(mutex_);
    restoredManifest(id);
    entries_.remove(id);
}

RecoveryManifest RecoveryStore::restoredManifest(const QUuid& id) const {
    RecoveryManifest manifest = entries_.read(id);
    if (!manifest.capture || !inUse_.contains(id)) throw RecoveryStoreError(Kind::busy);
    return manifest;
}
