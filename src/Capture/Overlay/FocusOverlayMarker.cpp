#include "Capture/Overlay/FocusOverlayMarker.h"

#include "Capture/Screen/FocusImage.h"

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

QRect FocusOverlayMarker::area() const {
    constexpr double margin = pointRadius + lineWidth;
    return outline(gesture).boundingRect().adjusted(-margin, -margin, margin, margin).toAlignedRect();
}

QImage FocusOverlayMarker::draw(const QRect& part) const {
    QImage image(part.size(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(-part.topLeft());
    painter.setPen(QPen(FocusImage::markColor, lineWidth, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    const QPointF place = gesture.points.front();
    if (gesture.kind == FocusGestureKind::region) {
        painter.drawPolygon(outline(gesture));
    } else {
        painter.drawEllipse(place, pointRadius, pointRadius);
    }
    drawNumber(painter, number, place);
    return image;
}
