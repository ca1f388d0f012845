#include "Core/Models/Session/ContextSnapshot.h"

#include "Core/Json/JsonRecord.h"

#include <algorithm>

void ScreenRect::describe(JsonMembers& json) {
    json.member("x", x);
    json.member("y", y);
    json.member("width", width);
    json.member("height", height);
    json.member("displayID", displayID);
}

void TargetLocator::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("kind", kind);
    json.member("value", value);
    json.member("displayName", displayName);
    json.member("attributes", attributes);
}

void ContextSnapshot::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("offsetMs", offsetMs);
    json.member("applicationName", applicationName);
    json.member("bundleIdentifier", bundleIdentifier);
    json.member("windowTitle", windowTitle);
    json.member("windowFrame", windowFrame);
    json.member("url", url);
    json.member("documentPath", documentPath);
    json.member("workspacePath", workspacePath);
    json.member("targetLocators", targetLocators, {});
}

std::optional<QString> contextRef(const std::optional<ContextSnapshot>& place) {
    return place ? std::optional(place->id) : std::nullopt;
}

std::vector<QString> targetLocatorRefs(const std::optional<ContextSnapshot>& place) {
    std::vector<QString> refs;
    if (place) std::ranges::transform(place->targetLocators, std::back_inserter(refs), &TargetLocator::id);
    return refs;
}
