#pragma once

#include <QUuid>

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
