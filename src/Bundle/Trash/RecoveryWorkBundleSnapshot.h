#pragma once

#include "Core/Models/Library/VantleTaskRecord.h"

/// Where a task stood in the library's list, among the pinned tasks or the others.
struct RecoveryLayoutHint {
    bool isPinned = false;
    std::optional<QUuid> precedingTaskID;  ///< absent for the first of its group
    std::optional<QUuid> followingTaskID;  ///< absent for the last
    qint64 indexInGroup = 0;

    bool operator==(const RecoveryLayoutHint&) const = default;
    void describe(JsonMembers& json);
};

/// What the trash keeps of a task besides its archive.
struct RecoveryWorkBundleSnapshot {
    VantleTaskRecord record;
    RecoveryLayoutHint layoutHint;
    QString archiveSHA256;

    bool operator==(const RecoveryWorkBundleSnapshot&) const = default;
    void describe(JsonMembers& json);
};
