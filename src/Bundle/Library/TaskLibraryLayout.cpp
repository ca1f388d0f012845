#include "Bundle/Library/TaskLibraryLayout.h"

#include "Core/Json/JsonRecord.h"

void TaskLibraryLayout::describe(JsonMembers& json) {
    json.member("version", version);
    json.member("orderedTaskIDs", orderedTaskIDs);
    json.member("pinnedTaskIDs", pinnedTaskIDs);
}
