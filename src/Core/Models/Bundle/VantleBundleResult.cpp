#include "Core/Models/Bundle/VantleBundleResult.h"

#include "Core/Json/JsonRecord.h"

void VantleBundleResult::describe(JsonMembers& json) {
    json.member("bundleID", bundleID);
    json.fileUrl("zipURL", zipPath);
    json.member("byteSize", byteSize);
    json.member("sizeStatus", sizeStatus);
    json.member("completeness", completeness);
    json.member("riskCount", riskCount);
    json.member("sessionDurationMs", sessionDurationMs);
}

void VantleBundleRevisionResult::describe(JsonMembers& json) {
    json.member("bundleID", bundleID);
    json.fileUrl("zipURL", zipPath);
    json.member("byteSize", byteSize);
    json.member("title", title);
    json.member("riskCount", riskCount);
    json.member("sessionDurationMs", sessionDurationMs);
    json.member("sourceBundleID", sourceBundleID);
    json.member("sourceArchiveSHA256", sourceArchiveSHA256);
    json.member("removedAssetIDs", removedAssetIDs);
    json.member("requiredRemovedAssetIDs", requiredRemovedAssetIDs);
    json.member("supplementAssetIDs", supplementAssetIDs);
    json.member("completeness", completeness);
}
