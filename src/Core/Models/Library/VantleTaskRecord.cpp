#include "Core/Models/Library/VantleTaskRecord.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Uuid.h"

#include <algorithm>

void VantleDeliveryContext::describe(JsonMembers& json) {
    json.member("workspacePath", workspacePath);
    json.member("targetFilePath", targetFilePath);
    json.member("targetLocatorHints", targetLocatorHints);
    json.member("observedContextRefs", observedContextRefs);
}

QString VantleTaskRecord::archiveName(const QUuid& id) { return uuidText(id) + QStringLiteral(".brivanta.zip"); }

qint64 VantleTaskRecord::nextRevisionNumber() const { return std::max<qint64>(revisionNumber.value_or(1), 1) + 1; }

void VantleTaskRecord::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("title", title);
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
