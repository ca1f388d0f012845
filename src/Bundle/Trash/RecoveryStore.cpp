#include "Bundle/Trash/RecoveryStore.h"

#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Uuid.h"

#include <algorithm>

using Kind = RecoveryStoreError::Kind;

RecoveryStore::RecoveryStore(const QString& folder, QString temporaryFolder)
    : entries_(folder), temporaryFolder_(std::move(temporaryFolder)) {}

std::vector<RecoveryEntrySummary> RecoveryStore::entries(Date pruningAt) {
    const std::scoped_lock lock(mutex_);
    std::vector<RecoveryEntrySummary> shown;
    for (const auto& [entry, state, sessionID, task] : entries_.all()) {
        if (state != RecoveryManifest::State::ready || inUse_.contains(entry.id)) continue;
        if (entry.expiresAt > pruningAt) {
            shown.push_back(entry);
        } else {
            ignoringErrors([&] { entries_.remove(entry.id); });
        }
    }
    entries_.removeLeftovers();
    std::ranges::sort(shown, {}, [](const RecoveryEntrySummary& entry) {
        return std::pair(-entry.discardedAt.time_since_epoch(), uuidText(entry.id));
    });
    return shown;
}

std::shared_ptr<const RecoveryPreviewSession> RecoveryStore::materializePreview(const QUuid& id, Date now,
                                                                                const StopCheck& check) const {
    std::unique_lock lock(mutex_);
    const RecoveryManifest manifest = readyManifest(id, now);
    entries_.verifyFiles(manifest, check);
    const auto session = std::make_shared<RecoveryPreviewSession>(manifest, entries_.path(id), temporaryFolder_, check);
    lock.unlock();
    session->addMedia(temporaryFolder_, check);
    return session;
}

void RecoveryStore::permanentlyDelete(const std::set<QUuid>& ids) {
    std::vector<QUuid> ordered(ids.begin(), ids.end());
    std::ranges::sort(ordered, {}, uuidText);
    const std::scoped_lock lock(mutex_);
    for (const QUuid& id : ordered) {
        requireUnused(entries_.read(id));
        entries_.remove(id);
    }
}

void RecoveryStore::requireUnused(const RecoveryManifest& manifest) const {
    const bool isReady = manifest.state == RecoveryManifest::State::ready;
    if (!isReady || inUse_.contains(manifest.id)) throw RecoveryStoreError(Kind::busy);
}

RecoveryManifest RecoveryStore::readyManifest(const QUuid& id, Date now) const {
    RecoveryManifest manifest = entries_.read(id);
    requireUnused(manifest);
    if (manifest.expiresAt <= now) throw RecoveryStoreError(Kind::expired);
    return manifest;
}

void RecoveryStore::release(const QUuid& id) {
    const std::scoped_lock lock(mutex_);
    inUse_.erase(id);
}
