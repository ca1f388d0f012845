#include "Bundle/Library/TaskLibraryOrder.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Uuid.h"

#include <QHash>
#include <QSet>

#include <algorithm>

namespace {

/// The two parts of the list, while tasks get their places.
struct Groups {
    std::vector<QUuid> pinned;
    std::vector<QUuid> unpinned;

    explicit Groups(const TaskLibraryLayout& layout)
        : pinned(TaskLibraryOrder::pinnedIDs(layout)), unpinned(TaskLibraryOrder::unpinnedIDs(layout)) {}

    void remove(const QUuid& id) {
        std::erase(pinned, id);
        std::erase(unpinned, id);
    }

    void insertDerived(const QUuid& id, const QUuid& source) {
        if (const auto found = std::ranges::find(pinned, source); found != pinned.end()) {
            *found = id;
            unpinned.insert(unpinned.begin(), source);
        } else {
            const auto place = std::ranges::find(unpinned, source);
            unpinned.insert(place == unpinned.end() ? unpinned.begin() : place, id);
        }
    }

    TaskLibraryLayout layout() const { return TaskLibraryOrder::makeLayout(pinned, unpinned); }
};

/// Finds places for the tasks that a stored layout does not name.
class MissingTasks {
  public:
    /// `records` has the newest first.
    MissingTasks(const std::vector<const VantleTaskRecord*>& records, const std::vector<QUuid>& placed,
                 const std::vector<QUuid>& pinned)
        : placed_(placed.begin(), placed.end()), pinned_(pinned.begin(), pinned.end()) {
        for (const VantleTaskRecord* record : records) {
            if (placed_.contains(record->id) || parents_.contains(record->id)) continue;
            parents_.insert(record->id, record->parentTaskID);
            pending_.push_back(record->id);
        }
        // Each goes to the top, so the newest must come last.
        std::ranges::reverse(pending_);
    }

    void placeIn(Groups& groups) {
        bool changed = true;
        while (changed && !pending_.empty()) {
            changed = false;
            std::vector<QUuid> deferred;
            for (const QUuid& id : pending_) {
                if (place(id, groups)) {
                    placed_.insert(id);
                    changed = true;
                } else {
                    deferred.push_back(id);
                }
            }
            pending_ = std::move(deferred);
        }
        for (const QUuid& id : pending_) groups.unpinned.insert(groups.unpinned.begin(), id);
    }

  private:
    /// False when the task has to wait for its source.
    bool place(const QUuid& id, Groups& groups) {
        const std::optional<QUuid>& parent = parents_[id];
        if (pinned_.contains(id)) {
            groups.pinned.insert(groups.pinned.begin(), id);
        } else if (!parent || !hasRecoverableAncestry(id)) {
            groups.unpinned.insert(groups.unpinned.begin(), id);
        } else if (placed_.contains(*parent)) {
            groups.insertDerived(id, *parent);
        } else {
            return false;
        }
        return true;
    }

    /// True when the sources of a revision lead to a task that has or will get a place of its own, and not in a circle.
    bool hasRecoverableAncestry(QUuid id) {
        std::vector<QUuid> path;
        while (!ancestry_.contains(id)) {
            path.push_back(id);
            // Provisional: whoever comes back here went in a circle.
            ancestry_.insert(id, false);
            const std::optional<QUuid>& parent = parents_[id];
            if (pinned_.contains(id) || !parent || placed_.contains(*parent)) {
                ancestry_.insert(id, true);
            } else if (parents_.contains(*parent)) {
                id = *parent;
            }
        }
        const bool result = ancestry_[id];
        for (const QUuid& step : path) ancestry_.insert(step, result);
        return result;
    }

    QSet<QUuid> placed_;
    const QSet<QUuid> pinned_;
    QHash<QUuid, std::optional<QUuid>> parents_;  // of the missing tasks
    std::vector<QUuid> pending_;
    QHash<QUuid, bool> ancestry_;
};

bool isNewer(const VantleTaskRecord& a, const VantleTaskRecord& b) {
    if (a.createdAt != b.createdAt) return a.createdAt > b.createdAt;
    return uuidText(a.id) < uuidText(b.id);
}

/// The ids that `belongs` accepts.
template <typename Condition>
std::vector<QUuid> filtered(const std::vector<QUuid>& ids, Condition belongs) {
    std::vector<QUuid> kept;
    std::ranges::copy_if(ids, std::back_inserter(kept), belongs);
    return kept;
}

}  // namespace

void TaskLibraryLayout::describe(JsonMembers& json) {
    json.member("version", version);
    json.member("orderedTaskIDs", orderedTaskIDs);
    json.member("pinnedTaskIDs", pinnedTaskIDs);
}

void TaskLibraryOrder::sortInLibraryOrder(std::vector<VantleTaskRecord>& records) {
    // Mostly they are in this order already, and to sort them moves them about many times.
    if (!std::ranges::is_sorted(records, isNewer)) std::ranges::stable_sort(records, isNewer);
}

std::vector<VantleTaskRecord> TaskLibraryOrder::orderedRecords(const TaskLibraryLayout& layout,
                                                               std::vector<VantleTaskRecord> records) {
    QHash<QUuid, VantleTaskRecord*> recordsByID;
    for (VantleTaskRecord& record : records) {
        if (!recordsByID.contains(record.id)) recordsByID.insert(record.id, &record);
    }
    std::vector<VantleTaskRecord> ordered;
    ordered.reserve(records.size());
    for (const QUuid& id : layout.orderedTaskIDs) {
        if (VantleTaskRecord* record = recordsByID.take(id)) ordered.push_back(std::move(*record));
    }
    std::vector<VantleTaskRecord> others;
    for (VantleTaskRecord* record : std::as_const(recordsByID)) others.push_back(std::move(*record));
    sortInLibraryOrder(others);
    std::ranges::move(others, std::back_inserter(ordered));
    return ordered;
}

std::vector<VantleTaskRecord> TaskLibraryOrder::without(const QUuid& id, std::vector<VantleTaskRecord> records) {
    std::erase_if(records, [&](const VantleTaskRecord& record) { return record.id == id; });
    return records;
}

TaskLibraryLayout TaskLibraryOrder::makeLayout(const std::vector<QUuid>& pinned, const std::vector<QUuid>& unpinned) {
    QSet<QUuid> seen;
    const auto isNew = [&seen](const QUuid& id) {
        const qsizetype before = seen.size();
        seen.insert(id);
        return seen.size() > before;
    };
    TaskLibraryLayout layout;
    layout.pinnedTaskIDs = filtered(pinned, isNew);
    layout.orderedTaskIDs = layout.pinnedTaskIDs;
    std::ranges::copy_if(unpinned, std::back_inserter(layout.orderedTaskIDs), isNew);
    return layout;
}

std::vector<QUuid> TaskLibraryOrder::pinnedIDs(const TaskLibraryLayout& layout) {
    const QSet<QUuid> pinned(layout.pinnedTaskIDs.begin(), layout.pinnedTaskIDs.end());
    return filtered(layout.orderedTaskIDs, [&](const QUuid& id) { return pinned.contains(id); });
}

std::vector<QUuid> TaskLibraryOrder::unpinnedIDs(const TaskLibraryLayout& layout) {
    const QSet<QUuid> pinned(layout.pinnedTaskIDs.begin(), layout.pinnedTaskIDs.end());
    return filtered(layout.orderedTaskIDs, [&](const QUuid& id) { return !pinned.contains(id); });
}

TaskLibraryLayout TaskLibraryOrder::sanitizedLayout(const std::optional<TaskLibraryLayout>& stored,
                                                    const std::vector<VantleTaskRecord>& records) {
    std::vector<const VantleTaskRecord*> newestFirst;
    for (const VantleTaskRecord& record : records) newestFirst.push_back(&record);
    std::ranges::stable_sort(newestFirst, isNewer, [](const auto* record) -> const auto& { return *record; });
    std::vector<QUuid> ids;
    for (const VantleTaskRecord* record : newestFirst) ids.push_back(record->id);
    if (!stored || stored->version != TaskLibraryLayout::currentVersion) return makeLayout({}, ids);

    const QSet<QUuid> existing(ids.begin(), ids.end());
    const auto exists = [&](const QUuid& id) { return existing.contains(id); };
    const TaskLibraryLayout known{.orderedTaskIDs = filtered(stored->orderedTaskIDs, exists),
                                  .pinnedTaskIDs = filtered(stored->pinnedTaskIDs, exists)};
    Groups groups(makeLayout(pinnedIDs(known), unpinnedIDs(known)));
    MissingTasks(newestFirst, known.orderedTaskIDs, known.pinnedTaskIDs).placeIn(groups);
    return groups.layout();
}

TaskLibraryLayout TaskLibraryOrder::layoutByAddingNewTask(const QUuid& id, const TaskLibraryLayout& layout) {
    Groups groups(layout);
    groups.remove(id);
    groups.unpinned.insert(groups.unpinned.begin(), id);
    return groups.layout();
}

TaskLibraryLayout TaskLibraryOrder::layoutByInsertingDerivedTask(const QUuid& id, const QUuid& sourceTaskID,
                                                                 const TaskLibraryLayout& layout) {
    Groups groups(layout);
    groups.remove(id);
    groups.insertDerived(id, sourceTaskID);
    return groups.layout();
}

RecoveryLayoutHint TaskLibraryOrder::recoveryLayoutHint(const QUuid& id, const TaskLibraryLayout& layout) {
    const Groups groups(layout);
    const bool isPinned = std::ranges::find(groups.pinned, id) != groups.pinned.end();
    const std::vector<QUuid>& group = isPinned ? groups.pinned : groups.unpinned;
    const auto place = std::ranges::find(group, id);
    if (place == group.end()) return {};
    RecoveryLayoutHint hint{.isPinned = isPinned, .indexInGroup = place - group.begin()};
    if (place != group.begin()) hint.precedingTaskID = *std::prev(place);
    if (std::next(place) != group.end()) hint.followingTaskID = *std::next(place);
    return hint;
}

TaskLibraryLayout TaskLibraryOrder::layoutByRestoring(const QUuid& id, const RecoveryLayoutHint& hint,
                                                      const TaskLibraryLayout& layout) {
    Groups groups(layout);
    groups.remove(id);
    std::vector<QUuid>& group = hint.isPinned ? groups.pinned : groups.unpinned;
    const auto following = std::ranges::find(group, hint.followingTaskID);
    const auto preceding = std::ranges::find(group, hint.precedingTaskID);
    if (following != group.end()) {
        group.insert(following, id);
    } else if (preceding != group.end()) {
        group.insert(std::next(preceding), id);
    } else {
        group.insert(group.begin() + std::clamp<qint64>(hint.indexInGroup, 0, std::ssize(group)), id);
    }
    return groups.layout();
}

std::vector<QUuid> TaskLibraryOrder::moved(const std::vector<QUuid>& list, const std::set<qsizetype>& fromOffsets,
                                           qsizetype toOffset) {
    std::vector<QUuid> block;
    std::vector<QUuid> rest;
    qsizetype place = toOffset;
    for (qsizetype i = 0; i < std::ssize(list); ++i) {
        const bool moves = fromOffsets.contains(i);
        (moves ? block : rest).push_back(list[i]);
        if (moves && i < toOffset) --place;
    }
    rest.insert(rest.begin() + place, block.begin(), block.end());
    return rest;
}
