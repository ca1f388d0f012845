#pragma once

#include <QRectF>

class QImage;
class QQuickWindow;
class QSGNode;

/// For items that draw one picture.
namespace PictureNode {

/// What `updatePaintNode` returns, made from what it returned last. Without a picture there is nothing to draw.
QSGNode* updated(QSGNode* last, QQuickWindow& window, const QImage& picture, const QRectF& rect);

}  // namespace PictureNode
