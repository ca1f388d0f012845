#include "Capture/Accessibility/AccessibilityNodeSnapshot.h"

#include "Core/Json/JsonRecord.h"

void AccessibilityFrameSnapshot::describe(JsonMembers& json) {
    json.member("x", x);
    json.member("y", y);
    json.member("width", width);
    json.member("height", height);
}

void AccessibilityNodeSnapshot::describe(JsonMembers& json) {
    json.member("role", role);
    json.member("subrole", subrole);
    json.member("title", title);
    json.member("description", description);
    json.member("identifier", identifier);
    json.member("frame", frame);
    json.member("actions", actions);
    json.member("children", children);
    json.member("isSecure", isSecure);
}
