#pragma once

#include "Core/Models/Capture/FocusGesture.h"

#include <QColor>
#include <QImage>

#include <optional>

/// Pictures of what the user marked on a display. `displayBounds` says where on the desktop the picture was taken;
/// its size in pixels may differ.
namespace FocusImage {

/// In which marks are drawn, on the screen too.
inline const QColor markColor = QColor::fromRgbF(0.11F, 0.75F, 0.72F);

/// Where the disc with the number goes: beside what is marked, never on it, and within `picture`. The mark is the
/// outline of a region, or the circle around a point.
QPointF numberPlace(const QRectF& mark, FocusGestureKind kind, double discRadius, const QRectF& picture);

/// The surroundings of the mark; nothing when all of it lies outside the display.
std::optional<QImage> croppedImage(const QImage& image, const FocusGesture& gesture, const QRectF& displayBounds);

/// The whole picture with the mark drawn in and numbered. A mark outside the display is moved to its edge.
QImage annotatedImage(const QImage& image, const FocusGesture& gesture, int markerNumber, const QRectF& displayBounds);

}  // namespace FocusImage
