#include "UI/Presence/SpeechBubbleShape.h"

#include <QPainter>

#include <algorithm>

SpeechBubbleShape::SpeechBubbleShape(QQuickItem* parent) : QQuickPaintedItem(parent) {
    setAntialiasing(true);
    connect(this, &SpeechBubbleShape::changed, this, [this] { update(); });
}

QPainterPath SpeechBubbleShape::card() const {
    const QRectF rect = boundingRect().adjusted(0.5, 0.5, -0.5, -0.5);
    QPainterPath path;
    if (!hasTail_) {
        constexpr double radius = 13;
        path.addRoundedRect(rect, radius, radius);
        return path;
    }
    constexpr double tail = 16;
    const double left = rect.left() + tail, right = rect.right(), top = rect.top(), bottom = rect.bottom();
    const double middle = rect.center().y();
    const double corner = std::min(rect.height() / 4, 18.0);
    path.moveTo(left + corner, top);
    path.lineTo(right - corner, top);
    path.quadTo(right, top, right, top + corner);
    path.lineTo(right, bottom - corner);
    path.quadTo(right, bottom, right - corner, bottom);
    path.lineTo(left + corner, bottom);
    path.quadTo(left, bottom, left, bottom - corner);
    path.lineTo(left, middle + 9);
    path.quadTo(left - 6, middle + 7, rect.left(), middle - 5);
    path.quadTo(left - 6, middle - 3, left, middle - 8);
    path.lineTo(left, top + corner);
    path.quadTo(left, top, left + corner, top);
    path.closeSubpath();
    return path;
}

void SpeechBubbleShape::paint(QPainter* painter) {
    const QPainterPath path = card();
    painter->fillPath(path, color_);
    painter->strokePath(path, QPen(border_, 1));
}
