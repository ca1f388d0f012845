#include "UI/Companion/MotionPlayback/OrvelIdleDockState.h"

#include <algorithm>
#include <cmath>

void OrvelIdleDockState::Placement::describe(JsonMembers& json) {
    json.member("screenID", screenID);
    json.member("side", side);
    json.member("relativeHeight", relativeHeight);
}

void OrvelIdleDockState::restore(std::optional<Placement> stored, const QStringList& availableScreenIDs) {
    *this = {};
    if (!stored || availableScreenIDs.isEmpty()) return;
    if (!availableScreenIDs.contains(stored->screenID)) stored->screenID = availableScreenIDs.front();
    const double height = stored->relativeHeight;
    stored->relativeHeight = std::isfinite(height) ? std::clamp(height, 0.0, 1.0) : 0.5;
    placement = std::move(stored);
    presentation = Presentation::collapsed;
}

std::optional<OrvelIdleDockState::Side> OrvelIdleDockState::snapSide(double leftDistance, double rightDistance) {
    constexpr double snapDistance = 32;
    if (!std::isfinite(leftDistance) || !std::isfinite(rightDistance)) return std::nullopt;
    if (leftDistance <= snapDistance && leftDistance <= rightDistance) return Side::left;
    if (rightDistance <= snapDistance) return Side::right;
    return std::nullopt;
}

std::optional<OrvelIdleDockState::Side> OrvelIdleDockState::dragPreviewSide(double leftDistance, double rightDistance,
                                                                            std::optional<Side> previous) {
    constexpr double holdDistance = 48;
    const bool areKnown = std::isfinite(leftDistance) && std::isfinite(rightDistance);
    if (areKnown && previous && (previous == Side::left ? leftDistance : rightDistance) <= holdDistance) {
        return previous;
    }
    return snapSide(leftDistance, rightDistance);
}
