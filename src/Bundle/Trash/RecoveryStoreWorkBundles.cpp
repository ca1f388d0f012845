#include "Bundle/Trash/RecoveryInventory.h"
#include "Bundle/Trash/RecoveryPaths.h"
#include "Bundle/Trash/RecoveryStore.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/Copy.h"
#include "Core/Files/Folders.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/InParallel.h"

using Kind = RecoveryStoreError::Kind;
using State = RecoveryManifest::State;

std::vector<AsyncResult<RecoveryManifest>> RecoveryStore::stageWorkBundles(const std::vector<WorkBundleDeletion>& tasks,
                                                                           Date now) {
    const std::scoped_lock lock(mutex_);
    std::vector<AsyncResult<RecoveryManifest>> entries(tasks.size(), RecoveryManifest());
    inParallel(tasks.size(), [&](std::size_t i) {
        entries[i] =
            AsyncResult<RecoveryManifest>::of([&] { return stage(tasks[i], now + std::chrono::microseconds(i)); });
    });
    for (AsyncResult<RecoveryManifest>& entry : entries) {
        if (!entry.error()) inUse_.insert(AsyncResult(entry).take().id);
    }
    return entries;
}

RecoveryManifest RecoveryStore::stage(const WorkBundleDeletion& task, Date now) const {
    const auto& [record, archivePath, layoutHint] = task;
    if (record.zipFileName != VantleTaskRecord::archiveName(record.id)) throw RecoveryStoreError(Kind::unsafePath);
    RecoveryPaths::requireFile(archivePath);

    RecoveryManifest manifest{.id = QUuid::createUuid(),
                              .kind = RecoveryEntryKind::deletedWorkBundle,
                              .state = State::deletingWorkBundle,
                              .title = record.title,
                              .discardedAt = now,
                              .expiresAt = now + retention,
                              .originalCreatedAt = record.createdAt,
                              .durationMs = record.sessionDurationMs};
    ScratchFolder staged = entries_.stage();
    const QString folder = staged.path() + u'/' + manifest.contentFolder();
    Files::createFolder(folder);
    const QString copy = folder + u'/' + record.zipFileName;
    Files::linkOrCopy(archivePath, copy);
    manifest.files = RecoveryInventory::of(folder, manifest.contentFolder());
    if (manifest.files.size() != 1) throw RecoveryStoreError(Kind::changedEvidence);
    const QString sha256 = manifest.files.front().sha256;
    const bool isVerified = Files::isSame(archivePath, copy) || VantleFileHash::hexDigest(archivePath) == sha256;
    if (!isVerified) throw RecoveryStoreError(Kind::changedEvidence);
    manifest.workBundle = {.record = record, .layoutHint = layoutHint, .archiveSHA256 = sha256};
    entries_.add(manifest, staged);
    return manifest;
}

void RecoveryStore::finishWorkBundleDeletions(const std::vector<QUuid>& ids) {
    const std::scoped_lock lock(mutex_);
    std::vector<std::exception_ptr> failures(ids.size());
    inParallel(ids.size(), [&](std::size_t i) {
        const auto finish = [&] {
            RecoveryManifest manifest = entries_.read(ids[i]);
            if (!manifest.workBundle) throw RecoveryStoreError(Kind::invalidManifest);
            manifest.state = State::ready;
            entries_.write(manifest);
        };
        failures[i] = AsyncResult<void>::of(finish).error();
    });
    std::exception_ptr failure;
    for (std::size_t i = 0; i < ids.size(); ++i) {
        if (!failures[i]) inUse_.erase(ids[i]);
        if (!failure) failure = failures[i];
    }
    if (failure) std::rethrow_exception(failure);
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
    std::vector<RecoveryManifest> manifests;
    for (const RecoveryEntryHead& head : entries_.all()) {
        if (head.state == State::ready || inUse_.contains(head.summary.id)) continue;
        ignoringErrors([&] { manifests.push_back(entries_.read(head.summary.id)); });
    }
    return manifests;
}

std::vector<VantleTaskRecord> RecoveryStore::knownWorkBundles() const {
    const std::scoped_lock lock(mutex_);
    std::vector<VantleTaskRecord> tasks;
    for (const RecoveryEntryHead& head : entries_.all()) {
        if (head.task) tasks.push_back(*head.task);
    }
    return tasks;
}

std::set<QUuid> RecoveryStore::knownWorkBundleIDs() const {
    std::set<QUuid> ids;
    for (const VantleTaskRecord& task : knownWorkBundles()) ids.insert(task.id);
    return ids;
}

std::vector<RecoveryWorkBundleSnapshot> RecoveryStore::knownSnapshots() const {
    const std::scoped_lock lock(mutex_);
    std::vector<RecoveryWorkBundleSnapshot> tasks;
    for (const RecoveryEntryHead& head : entries_.all()) {
        if (!head.task) continue;
        ignoringErrors([&] { tasks.push_back(entries_.read(head.summary.id).workBundle.value()); });
    }
    return tasks;
}
