#include "UI/Companion/MotionPlayback/PictureNode.h"

#include <QQuickWindow>
#include <QSGImageNode>

QSGNode* PictureNode::updated(QSGNode* last, QQuickWindow& window, const QImage& picture, const QRectF& rect) {
    auto* node = static_cast<QSGImageNode*>(last);
    if (picture.isNull()) {
        delete node;
        return nullptr;
    }
    if (!node) {
        node = window.createImageNode();
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);  // it may be turned
    }
    node->setTexture(window.createTextureFromImage(picture));
    node->setRect(rect);
    return node;
}
