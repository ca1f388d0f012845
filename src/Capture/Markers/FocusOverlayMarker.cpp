#include "Capture/Markers/FocusOverlayMarker.h"

#include "Capture/Markers/FocusImage.h"

#include <QPainter>
#include <QPolygonF>

namespace {

constexpr double pointRadius = 24;
constexpr double badgeRadius = 14;
constexpr double lineWidth = 4;

QPolygonF outline(const FocusGesture& gesture) {
    return {QList<QPointF>(gesture.points.begin(), gesture.points.end())};
}

void drawNumber(QPainter& painter, int number, QPointF place) {
    QColor fill = FocusImage::markColor;
    fill.setAlphaF(0.94F);
    painter.setPen(Qt::NoPen);
    painter.setBrush(fill);
    painter.drawEllipse(place, badgeRadius, badgeRadius);

    QFont font;
    font.setPixelSize(16);
    font.setBold(true);
    painter.setFont(font);
    painter.setPen(Qt::white);
    QRectF badge(0, 0, 2 * badgeRadius, 2 * badgeRadius);
    badge.moveCenter(place);
    painter.drawText(badge, Qt::AlignCenter, QString::number(number));
}

}  // namespace

/// What the outline or the circle surrounds.
QRectF FocusOverlayMarker::mark() const {
    const QRectF drawn = outline(gesture).boundingRect();
    if (!number || gesture.kind == FocusGestureKind::region) return drawn;
    return QRectF(gesture.points.front(), QSizeF(0, 0)).adjusted(-pointRadius, -pointRadius, pointRadius, pointRadius);
}

QPointF FocusOverlayMarker::numberPlace() const {
    return FocusImage::numberPlace(mark(), gesture.kind, badgeRadius, gesture.displayBounds);
}

QRect FocusOverlayMarker::area() const {
    QRectF area = mark().adjusted(-lineWidth, -lineWidth, lineWidth, lineWidth);
    if (number) {
        QRectF badge(0, 0, 2 * badgeRadius, 2 * badgeRadius);
        badge.moveCenter(numberPlace());
        area |= badge;
    }
    return area.toAlignedRect();
}

QImage FocusOverlayMarker::draw(const QRect& part) const {
    QImage image(part.size(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(-part.topLeft());
    painter.setPen(QPen(FocusImage::markColor, lineWidth, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    if (!number) {
        painter.drawPolyline(outline(gesture));
        return image;
    }
    if (gesture.kind == FocusGestureKind::region) {
        painter.drawPolygon(outline(gesture));
    } else {
        painter.drawEllipse(mark());
    }
    drawNumber(painter, *number, numberPlace());
    return image;
}
