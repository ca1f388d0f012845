#include "Capture/Accessibility/AccessibilityReadResult.h"

#include "Core/Json/JsonRecord.h"

void AccessibilityReadFailure::describe(JsonMembers& json) {
    json.member("status", status);
    json.member("reason", reason);
    json.member("axErrorCode", axErrorCode);
}
