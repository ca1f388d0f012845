#include "Core/Models/Bundle/StepAction.h"

void StepAction::Element::describe(JsonMembers& json) {
    json.member("role", role);
    json.member("name", name);
}

bool StepAction::counts(const StepAction& again) {
    StepAction once = *this;
    once.times = again.times;
    if (once != again) return false;
    times = times.value_or(1) + 1;
    return true;
}

void StepAction::describe(JsonMembers& json) {
    json.member("kind", kind);
    json.member("element", element);
    json.member("isOnlyPictured", isOnlyPictured);
    json.member("menuOwner", menuOwner);
    json.member("files", files);
    json.member("moreFiles", moreFiles);
    json.member("target", target);
    json.member("targetWindow", targetWindow);
    json.member("sourceFolder", sourceFolder);
    json.member("newFolder", newFolder);
    json.member("repeatedSteps", repeatedSteps);
    json.member("names", names);
    json.member("times", times);
}
