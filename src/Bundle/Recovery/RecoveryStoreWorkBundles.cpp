#include "Bundle/Recovery/RecoveryInventory.h"
#include "Bundle/Recovery/RecoveryStore.h"
#include "Core/Files/Copy.h"
#include "Core/Files/Folders.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Models/Recovery/RecoveryPaths.h"
#include "Core/Models/Recovery/RecoveryStoreError.h"

using Kind = RecoveryStoreError::Kind;
using State = RecoveryManifest::State;

RecoveryManifest RecoveryStore::stageWorkBundle(const VantleTaskRecord& record, const QString& archivePath,
                                                const RecoveryLayoutHint& layoutHint, Date now) {
    const std::scoped_lock lock(mutex_);
    if (record.zipFileName != VantleTaskRecord::archiveName(record.id)) throw RecoveryStoreError(Kind::unsafePath);
    RecoveryPaths::requireFile(archivePath);

    RecoveryManifest manifest{.id = QUuid::createUuid(),
                              .kind = RecoveryEntryKind::deletedWorkBundle,
                              .state = State::deletingWorkBundle,
                              .title = record.title,
                              .discardedAt = now,
                              .expiresAt = now + RecoveryManifest::retention,
                              .originalCreatedAt = record.createdAt,
                              .durationMs = record.sessionDurationMs};
    ScratchFolder staged = entries_.stage();
    const QString folder = staged.path() + u'/' + manifest.contentFolder();
    Files::createFolder(folder);
    const InputFile archive(archivePath);
    Files::copy(archive, folder + u'/' + record.zipFileName);
    manifest.files = RecoveryInventory::of(folder, manifest.contentFolder());
    const QString sha256 = VantleFileHash::hexDigest(archive);
    if (manifest.files.size() != 1 || manifest.files.front().sha256 != sha256) {
        throw RecoveryStoreError(Kind::changedEvidence);
    }
    manifest.workBundle = {.record = record, .layoutHint = layoutHint, .archiveSHA256 = sha256};
    entries_.add(manifest, staged);
    inUse_.insert(manifest.id);
    return manifest;
}

void RecoveryStore::finishWorkBundleDeletion(const QUuid& id) {
    const std::scoped_lock lock(mutex_);
    RecoveryManifest manifest = entries_.read(id);
    if (!manifest.workBundle) throw RecoveryStoreError(Kind::invalidManifest);
    manifest.state = State::ready;
    entries_.write(manifest);
    inUse_.erase(id);
}

RecoveryStore::WorkBundleRestore RecoveryStore::beginWorkBundleRestore(const QUuid& id, Date now) {
    const std::scoped_lock lock(mutex_);
    RecoveryManifest manifest = readyManifest(id, now);
    if (!manifest.workBundle) throw RecoveryStoreError(Kind::invalidManifest);
    entries_.verifyFiles(manifest);
    manifest.state = State::restoringWorkBundle;
    entries_.write(manifest);
    inUse_.insert(id);
    return {*manifest.workBundle, entries_.path(id) + u'/' + manifest.files.front().relativePath};
}

void RecoveryStore::discardWorkBundleEntry(const QUuid& id) {
    const std::scoped_lock lock(mutex_);
    entries_.remove(id);
    inUse_.erase(id);
}

void RecoveryStore::releaseWorkBundleEntry(const QUuid& id) { release(id); }

QString RecoveryStore::workBundleArchive(const QUuid& id) const {
    const std::scoped_lock lock(mutex_);
    const RecoveryManifest manifest = entries_.read(id);
    if (!manifest.workBundle) throw RecoveryStoreError(Kind::invalidManifest);
    entries_.verifyFiles(manifest);
    return entries_.path(id) + u'/' + manifest.files.front().relativePath;
}

std::vector<RecoveryManifest> RecoveryStore::interruptedWorkBundleTransactions() const {
    const std::scoped_lock lock(mutex_);
    std::vector<RecoveryManifest> manifests = entries_.all();
    std::erase_if(manifests, [this](const RecoveryManifest& manifest) {
        return manifest.state == State::ready || inUse_.contains(manifest.id);
    });
    return manifests;
}

std::set<QUuid> RecoveryStore::knownWorkBundleIDs() const {
    const std::scoped_lock lock(mutex_);
    std::set<QUuid> ids;
    for (const RecoveryManifest& manifest : entries_.all()) {
        if (manifest.workBundle) ids.insert(manifest.workBundle->record.id);
    }
    return ids;
}
