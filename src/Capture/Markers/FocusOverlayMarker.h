#pragma once

#include "Core/Models/Capture/FocusGesture.h"

#include <QImage>

#include <optional>

/// One mark as the user sees it on the screen: a circle around a point, or the outline of a region.
struct FocusOverlayMarker {
    FocusGesture gesture;
    std::optional<int> number;  ///< none as long as the user still draws the outline

    /// All that it covers, on the desktop.
    QRect area() const;
    /// That part of the desktop, transparent but for the mark.
    QImage draw(const QRect& part) const;

  private:
    QRectF mark() const;
    QPointF numberPlace() const;
};
