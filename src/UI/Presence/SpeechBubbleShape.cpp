#include "UI/Presence/SpeechBubbleShape.h"

#include <QPainter>

#include <algorithm>

SpeechBubbleShape::SpeechBubbleShape(QQuickItem* parent) : QQuickPaintedItem(parent) {
    setAntialiasing(true);
    connect(this, &SpeechBubbleShape::changed, this, [this] { update(); });
}

QPainterPath SpeechBubbleShape::card() const {
    const QRectF rect = boundingRect().adjusted(shadow_, shadow_, -shadow_, -shadow_);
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
    // Lines on top of each other, the widest the faintest, look like a blurred one.
    constexpr int layers = 8, depth = 3;
    const QColor shade = QColor::fromRgbF(0, 0, 0, 0.08F / layers);
    for (int layer = 1; layer <= layers; ++layer) {
        const QPen pen(shade, 2 * layer, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
        painter->strokePath(path.translated(0, depth), pen);
    }
    painter->fillPath(path, color_);
    painter->strokePath(path, QPen(border_, 1));
}
