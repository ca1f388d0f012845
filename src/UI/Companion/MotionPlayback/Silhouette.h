#pragma once

#include <QImage>
#include <QRegion>

/// What can be seen of a picture with transparent parts, for windows that are cut to it. The pictures are
/// Format_ARGB32_Premultiplied.
namespace Silhouette {

/// Leaves each pixel in its full colour, or out.
void makeSolid(QImage& picture);

/// What can be seen when the picture fills a place of this size.
QRegion outline(const QImage& picture, QSize size);

}  // namespace Silhouette
