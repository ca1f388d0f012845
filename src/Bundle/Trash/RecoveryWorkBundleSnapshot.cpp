#include "Bundle/Trash/RecoveryWorkBundleSnapshot.h"

#include "Core/Json/JsonRecord.h"

void RecoveryLayoutHint::describe(JsonMembers& json) {
    json.member("isPinned", isPinned);
    json.member("precedingTaskID", precedingTaskID);
    json.member("followingTaskID", followingTaskID);
    json.member("indexInGroup", indexInGroup);
}

void RecoveryWorkBundleSnapshot::describe(JsonMembers& json) {
    json.member("record", record);
    json.member("layoutHint", layoutHint);
    json.member("archiveSHA256", archiveSHA256);
}
