#include "Core/Models/Bundle/BundleSizePolicy.h"

#include "Core/Json/JsonRecord.h"

BundleSizeStatus BundleSizePolicy::sizeStatus(qint64 byteSize) const {
    if (byteSize <= targetBytes) return BundleSizeStatus::withinTarget;
    return byteSize <= warningBytes ? BundleSizeStatus::aboveTarget : BundleSizeStatus::oversize;
}

void BundleSizePolicy::describe(JsonMembers& json) {
    json.member("targetBytes", targetBytes);
    json.member("warningBytes", warningBytes);
    json.member("agentVisualTargetBytes", agentVisualTargetBytes);
    json.member("behavior", behavior);
}
