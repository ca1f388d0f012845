#include "Capture/Accessibility/AccessibilityReadResult.h"

#include "Core/Json/JsonRecord.h"

AccessibilityReadFailure AccessibilityReadFailure::deadlineExceeded() {
    return {.status = AccessibilityReadStatus::timeout, .reason = QStringLiteral("ax-operation-deadline-exceeded")};
}

void AccessibilityReadFailure::describe(JsonMembers& json) {
    json.member("status", status);
    json.member("reason", reason);
    json.member("axErrorCode", axErrorCode);
}
