#pragma once

#include <QRectF>

class QImage;
class QQuickItem;
class QSGNode;

/// For items that draw one picture.
namespace PictureNode {

/// What the item's `updatePaintNode` returns, made from what it returned last. Without a picture there is nothing to
/// draw. An item that is neither turned nor scaled needs not be `smooth`, which costs half as much.
QSGNode* updated(QSGNode* last, const QQuickItem& item, const QImage& picture, const QRectF& rect);

}  // namespace PictureNode
