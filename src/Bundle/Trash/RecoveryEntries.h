#pragma once

#include "Bundle/Trash/RecoveryManifest.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/StopCheck.h"

#include <map>

/// What the lists of the trash need of an entry. The manifest of a long recording takes megabytes and a while to read.
struct RecoveryEntryHead {
    RecoveryEntrySummary summary;
    RecoveryManifest::State state{};
    std::optional<QUuid> sessionID;  ///< of a discarded recording
    std::optional<VantleTaskRecord> task;
};

/// The entries of the trash on the disk: a folder for each, named after its id, with a "recovery.json" and its files.
///
/// An entry comes and goes in one step, so that a crash leaves it whole or not at all. Whatever else lies there is
/// left alone. Failures are RecoveryStoreErrors and FileErrors. RecoveryStore lets in one caller at a time; that one
/// may add, read and write several entries at once.
class RecoveryEntries {
  public:
    /// The folder is made with the first entry.
    explicit RecoveryEntries(const QString& folder);

    const QString& folder() const { return folder_; }
    QString path(const QUuid& id) const;

    /// Reads only what is new or has changed since the last time. An entry whose manifest is damaged gets another one,
    /// as far as its files tell; those that hold nothing, and those of a later version, are left out.
    std::vector<RecoveryEntryHead> all() const;
    RecoveryManifest read(const QUuid& id) const;
    void write(const RecoveryManifest& manifest) const;
    /// Throws `changedEvidence` unless the entry holds the very files that its manifest lists.
    void verifyFiles(const RecoveryManifest& manifest, const StopCheck& check = {}) const;

    /// The folder in which a new entry is put together.
    ScratchFolder stage() const;
    /// Makes the finished folder an entry.
    void add(const RecoveryManifest& manifest, ScratchFolder& staged) const;

    void remove(const QUuid& id) const;
    /// Removes what a crash has left of entries that were coming or going.
    void removeLeftovers() const;

  private:
    RecoveryEntryHead head(const QUuid& id) const;
    RecoveryEntryHead repairedHead(const QUuid& id) const;
    bool isManifestLost(const QUuid& id) const;
    void repair(const QUuid& id) const;

    struct KnownHead {
        FileIdentity manifest;
        RecoveryEntryHead head;
    };

    QString folder_;
    mutable std::map<QUuid, KnownHead> known_;
};
