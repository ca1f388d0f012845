#include "Core/Models/Library/VantleTaskRecord.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <map>

void VantleDeliveryContext::describe(JsonMembers& json) {
    json.member("workspacePath", workspacePath);
    json.member("targetFilePath", targetFilePath);
    json.member("targetLocatorHints", targetLocatorHints);
    json.member("observedContextRefs", observedContextRefs);
}

QString VantleTaskRecord::archiveName(const QUuid& id) { return uuidText(id) + QStringLiteral(".brivanta.zip"); }

qint64 VantleTaskRecord::nextRevisionNumber(const std::vector<VantleTaskRecord>& known) const {
    std::map<QUuid, std::optional<QUuid>> parents{{id, parentTaskID}};
    for (const VantleTaskRecord& task : known) parents.emplace(task.id, task.parentTaskID);
    const auto origin = [&parents](QUuid task) {
        // Stored parents could go round in a circle.
        for (std::size_t steps = 0; steps < parents.size(); ++steps) {
            const auto found = parents.find(task);
            if (found == parents.end() || !found->second) break;
            task = *found->second;
        }
        return task;
    };
    const QUuid ownOrigin = origin(id);
    const auto isOfSameRecording = [&](const VantleTaskRecord& task) {
        const QUuid other = origin(task.id);
        if (other == ownOrigin) return true;
        // Where a version between them was deleted for good, what all versions take over from the recording tells.
        const bool isGapped = !parents.contains(other) || !parents.contains(ownOrigin);
        return isGapped && task.sessionDurationMs == sessionDurationMs && task.deliveryContext == deliveryContext;
    };
    qint64 latest = std::max<qint64>(revisionNumber.value_or(1), 1);
    for (const VantleTaskRecord& task : known) {
        if (task.revisionNumber > latest && isOfSameRecording(task)) latest = *task.revisionNumber;
    }
    return latest + 1;
}

void VantleTaskRecord::describe(JsonMembers& json) {
    json.member("id", id);
    json.title("title", title);
    json.member("createdAt", createdAt);
    json.member("zipFileName", zipFileName);
    json.member("byteSize", byteSize);
    json.member("completeness", completeness);
    json.member("riskCount", riskCount);
    json.member("sessionDurationMs", sessionDurationMs);
    json.member("deliveryContext", deliveryContext);
    json.member("bundleFormatVersion", bundleFormatVersion);
    json.member("parentTaskID", parentTaskID);
    json.member("revisionNumber", revisionNumber);
    json.member("titleOrigin", titleOrigin);
}
