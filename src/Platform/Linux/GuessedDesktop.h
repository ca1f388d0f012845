#pragma once

#include <QBrush>
#include <QImage>
#include <QRegion>

/// What the desktop may look like within an area, where no program tells what lies behind its windows: the colours that
/// are seen right beside the area run into each other. An even area would look like an empty window. Black when nothing
/// is seen there.
QBrush guessedDesktop(const QRect& area, const QRegion& windows, const QImage& screen);
