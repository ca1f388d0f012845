#pragma once

#include "Bundle/Trash/RecoveryCaptureSnapshot.h"
#include "Bundle/Trash/RecoveryWorkBundleSnapshot.h"
#include "Core/Text/RawValue.h"
#include "Core/Time/Date.h"

#include <QUuid>

enum class RecoveryEntryKind {
    discardedRecording,  ///< thrown away before it became a task
    deletedWorkBundle,   ///< a task of the library
};

template <>
struct RawValues<RecoveryEntryKind> {
    static constexpr std::array texts{"discardedRecording", "deletedWorkBundle"};
};

/// One row of the trash as the user sees it.
struct RecoveryEntrySummary {
    QUuid id;
    RecoveryEntryKind kind{};
    QString title;
    Date discardedAt;
    Date expiresAt;
    Date originalCreatedAt;
    qint64 byteSize = 0;
    qint64 durationMs = 0;
    qint64 version = 1;  ///< of the task

    bool operator==(const RecoveryEntrySummary&) const = default;
};

/// One file of a trash entry.
struct RecoveryFileRecord {
    QString relativePath;  ///< from the entry's folder on
    qint64 byteSize = 0;
    QString sha256;

    bool operator==(const RecoveryFileRecord&) const = default;
    void describe(JsonMembers& json);
};

/// What an entry of the trash says about itself, in its "recovery.json". Only `state` changes after it was made.
struct RecoveryManifest {
    enum class State {
        ready,                ///< whole, and shown to the user
        deletingWorkBundle,   ///< the library may still hold the task
        restoringWorkBundle,  ///< the library may hold the task again
    };

    static constexpr std::size_t maximumFileCount = 20'000;
    static constexpr qint64 maximumBytes = qint64{8} << 30;  ///< of one file and of all together

    qint64 version = 1;
    QUuid id;  ///< also names the entry's folder
    RecoveryEntryKind kind{};
    State state{};
    QString title;
    Date discardedAt;
    Date expiresAt;
    Date originalCreatedAt;  ///< of the recording or the task
    qint64 durationMs = 0;   ///< of the recording
    std::vector<RecoveryFileRecord> files;
    // One of the two, as `kind` says.
    std::optional<RecoveryCaptureSnapshot> capture;
    std::optional<RecoveryWorkBundleSnapshot> workBundle;

    /// Takes over what of a recording is among `files`.
    void describeRecording(CaptureSessionResult recording, const QString& nameDraft, bool wasRerecording);

    RecoveryEntrySummary summary() const;
    /// The folder in the entry's folder that holds all files of this kind.
    QString contentFolder() const;

    /// Throws a RecoveryStoreError for a manifest that says what can't be, or was not made for the entry `folderID`.
    void validate(const QUuid& folderID) const;

    bool operator==(const RecoveryManifest&) const = default;
    void describe(JsonMembers& json);

  private:
    bool describesWorkBundle() const;
    bool describesRecording() const;
};

template <>
struct RawValues<RecoveryManifest::State> {
    static constexpr std::array texts{"ready", "deletingWorkBundle", "restoringWorkBundle"};
};
