#pragma once

#include <QRectF>

#include <vector>

/// Where a window of the first meeting may lie. It never grows beyond its full size, and keeps its proportions when it
/// has to be smaller. Any coordinates will do.
namespace WelcomeTourWindowPolicy {

/// To the edges of the screen
constexpr qreal margin = 24;

QRectF centeredFrame(const QRectF& visibleFrame, QSizeF fullSize, qreal margin);
/// The nearest place for the frame on the screen that it covers most; the frame itself when there is no screen.
QRectF constrainedFrame(const QRectF& frame, std::vector<QRectF> visibleFrames, qreal margin);

}  // namespace WelcomeTourWindowPolicy
