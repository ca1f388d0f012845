#pragma once

#include <QRect>

#include <optional>
#include <vector>

class Settings;

/// Where the companion's panel stands. Free areas are what the desktop's own bars leave of the screens, the main one
/// first; all places are in the coordinates of windows.
namespace CompanionPlacement {

using Areas = std::vector<QRect>;
Areas freeAreas();

/// As large as the moving character, so that the two can take turns at one place.
QSize characterSize(const QRect& area);

/// The area that has most of the panel, else the nearest; nothing without screens.
std::optional<QRect> bestArea(const Areas& areas, const QRect& panel);
/// The panel moved into the area; one that is too large keeps its left and lower edges in there.
QRect clamped(QRect panel, const QRect& area);

/// The lower left corner of the character where the user has put it, which lasts. The moving character stands there
/// too. It is stored as measured upwards from the lower left corner of the main screen.
QPoint lowerLeft(const Settings& settings);
void saveLowerLeft(Settings& settings, QPoint corner);

}  // namespace CompanionPlacement
