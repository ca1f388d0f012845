#include "Platform/DesktopDisplay.h"

#include <algorithm>

std::optional<DesktopDisplay> displayContaining(const std::vector<DesktopDisplay>& displays, QPointF point) {
    const auto contains = [point](const DesktopDisplay& display) {
        // A point on the right or lower edge belongs to the neighbour.
        const QRect& bounds = display.bounds;
        return point.x() >= bounds.x() && point.x() < bounds.x() + bounds.width() && point.y() >= bounds.y() &&
               point.y() < bounds.y() + bounds.height();
    };
    if (displays.empty()) return std::nullopt;
    const auto found = std::find_if(displays.begin(), displays.end(), contains);
    return found == displays.end() ? displays.front() : *found;
}
