#pragma once

#include "Bundle/Trash/RecoveryWorkBundleSnapshot.h"

#include <QUuid>

#include <optional>
#include <set>
#include <vector>

class JsonMembers;

/// The order in which the user has put the tasks of the library: the pinned group first, then all others.
///
/// TaskLibraryOrder makes them. There no task occurs twice, and `pinnedTaskIDs` is how `orderedTaskIDs` begins; a
/// stored one may have lost that.
struct TaskLibraryLayout {
    static constexpr qint32 currentVersion = 1;

    qint32 version = currentVersion;
    std::vector<QUuid> orderedTaskIDs;
    std::vector<QUuid> pinnedTaskIDs;

    bool operator==(const TaskLibraryLayout&) const = default;
    void describe(JsonMembers& json);
};

/// Where each task stands in the list. Pure functions, for any thread.
namespace TaskLibraryOrder {

/// The newest first, in no regard to what the user has moved. For a library without a stored layout; into a layout,
/// new tasks come by `layoutByAddingNewTask`.
void sortInLibraryOrder(std::vector<VantleTaskRecord>& records);

/// The records in the order of the layout, then those that it does not name.
std::vector<VantleTaskRecord> orderedRecords(const TaskLibraryLayout& layout, std::vector<VantleTaskRecord> records);

std::vector<VantleTaskRecord> without(const QUuid& id, std::vector<VantleTaskRecord> records);

/// Every task keeps the first place where it occurs.
TaskLibraryLayout makeLayout(const std::vector<QUuid>& pinned, const std::vector<QUuid>& unpinned);
std::vector<QUuid> pinnedIDs(const TaskLibraryLayout& layout);
std::vector<QUuid> unpinnedIDs(const TaskLibraryLayout& layout);

/// A layout of exactly these records that keeps what it can of the stored one. Tasks that were missing come to the top
/// of their group, revisions to their sources.
TaskLibraryLayout sanitizedLayout(const std::optional<TaskLibraryLayout>& stored,
                                  const std::vector<VantleTaskRecord>& records);

/// A new task comes first below the pinned ones.
TaskLibraryLayout layoutByAddingNewTask(const QUuid& id, const TaskLibraryLayout& layout);
/// A revision comes directly above its source. It takes over a pin: the source becomes the first of the others.
TaskLibraryLayout layoutByInsertingDerivedTask(const QUuid& id, const QUuid& sourceTaskID,
                                               const TaskLibraryLayout& layout);

/// Where a task stands, to be kept in the trash.
RecoveryLayoutHint recoveryLayoutHint(const QUuid& id, const TaskLibraryLayout& layout);
/// A restored task comes before its former follower or after its former predecessor, whichever is still there, or else
/// as near as possible to its former place.
TaskLibraryLayout layoutByRestoring(const QUuid& id, const RecoveryLayoutHint& hint, const TaskLibraryLayout& layout);

/// The list with the elements at these places, as one block, before the one that stood at `toOffset`. All offsets must
/// lie in the list; `toOffset` may be its end.
std::vector<QUuid> moved(const std::vector<QUuid>& list, const std::set<qsizetype>& fromOffsets, qsizetype toOffset);

}  // namespace TaskLibraryOrder
