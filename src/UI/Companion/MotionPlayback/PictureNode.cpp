#include "UI/Companion/MotionPlayback/PictureNode.h"

#include <QQuickItem>
#include <QQuickWindow>
#include <QSGImageNode>

QSGNode* PictureNode::updated(QSGNode* last, const QQuickItem& item, const QImage& picture, const QRectF& rect) {
    auto* node = static_cast<QSGImageNode*>(last);
    if (picture.isNull()) {
        delete node;
        return nullptr;
    }
    if (!node) {
        node = item.window()->createImageNode();
        node->setOwnsTexture(true);
    }
    node->setFiltering(item.smooth() ? QSGTexture::Linear : QSGTexture::Nearest);
    node->setTexture(item.window()->createTextureFromImage(picture));
    node->setRect(rect);
    return node;
}
