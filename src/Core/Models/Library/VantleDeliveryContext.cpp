#include "Core/Models/Library/VantleDeliveryContext.h"

#include "Core/Json/JsonRecord.h"

void VantleDeliveryContext::describe(JsonMembers& json) {
    json.member("workspacePath", workspacePath);
    json.member("targetFilePath", targetFilePath);
    json.member("targetLocatorHints", targetLocatorHints);
    json.member("observedContextRefs", observedContextRefs);
}
