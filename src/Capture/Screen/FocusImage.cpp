#include "Capture/Screen/FocusImage.h"

#include <QFontMetricsF>
#include <QPainter>
#include <QPolygonF>

#include <algorithm>

namespace {

/// The points that lie on the display; a pointer at its edge may be reported one point further.
std::vector<QPointF> pointsOn(const QRectF& displayBounds, const FocusGesture& gesture) {
    const QRectF reachable = displayBounds.adjusted(-1, -1, 1, 1);
    std::vector<QPointF> points;
    std::copy_if(gesture.points.begin(), gesture.points.end(), std::back_inserter(points),
                 [&](const QPointF& point) { return reachable.contains(point); });
    return points;
}

/// Where the points of a display are in its picture.
QPolygonF inPicture(const std::vector<QPointF>& points, const QSizeF& picture, const QRectF& displayBounds) {
    QPolygonF result;
    for (const QPointF& point : points) {
        result.append({picture.width() * (point.x() - displayBounds.left()) / std::max(1.0, displayBounds.width()),
                       picture.height() * (point.y() - displayBounds.top()) / std::max(1.0, displayBounds.height())});
    }
    return result;
}

void paintOutline(QPainter& painter, FocusGestureKind kind, const QPolygonF& points, double width) {
    painter.setPen(QPen(FocusImage::markColor, std::max(width / 320, 4.0), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(Qt::NoBrush);
    if (kind == FocusGestureKind::region) {
        painter.drawPolygon(points);
    } else {
        const double radius = std::max(width / 45, 22.0);
        painter.drawEllipse(points.front(), radius, radius);
    }
}

void paintNumber(QPainter& painter, int number, const QPointF& place, const QSizeF& picture) {
    const double diameter = std::max(picture.width() * 0.03125, 34.0);
    const auto kept = [&](double center, double length) {
        return std::min(std::max(center - diameter / 2, 0.0), length - diameter);
    };
    const QRectF badge(kept(place.x(), picture.width()), kept(place.y(), picture.height()), diameter, diameter);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor::fromRgbF(0.05F, 0.35F, 0.36F, 0.95F));
    painter.drawEllipse(badge);

    QFont font;
    font.setPixelSize(qRound(0.56 * diameter));
    font.setBold(true);
    painter.setFont(font);
    painter.setPen(Qt::white);
    const QString text = QString::number(number);
    painter.drawText(badge.center() - QFontMetricsF(font).tightBoundingRect(text).center(), text);
}

}  // namespace

std::optional<QImage> FocusImage::croppedImage(const QImage& image, const FocusGesture& gesture,
                                               const QRectF& displayBounds) {
    const auto points = pointsOn(displayBounds, gesture);
    if (points.empty()) return std::nullopt;
    const double leastSide = std::min({300, image.width(), image.height()});
    const QRectF surroundings =
        inPicture(points, image.size(), displayBounds).boundingRect().adjusted(-80, -80, 80, 80);
    QRectF crop(QPointF(), surroundings.size().expandedTo({leastSide, leastSide}));
    crop.moveCenter(surroundings.center());
    const QRect pixels = (crop & QRectF(image.rect())).toAlignedRect();
    return pixels.isEmpty() ? std::nullopt : std::optional(image.copy(pixels));
}

QImage FocusImage::annotatedImage(const QImage& image, const FocusGesture& gesture, int markerNumber,
                                  const QRectF& displayBounds) {
    auto points = pointsOn(displayBounds, gesture);
    if (points.empty()) {
        for (const QPointF& point : gesture.points) {
            points.emplace_back(std::clamp(point.x(), displayBounds.left(), displayBounds.right()),
                                std::clamp(point.y(), displayBounds.top(), displayBounds.bottom()));
        }
    }
    if (points.empty() || image.isNull()) return image;

    QImage annotated = image.copy();
    QPainter painter(&annotated);
    painter.setRenderHint(QPainter::Antialiasing);
    const QPolygonF places = inPicture(points, image.size(), displayBounds);
    paintOutline(painter, gesture.kind, places, image.width());
    paintNumber(painter, markerNumber, places.front(), image.size());
    return annotated;
}
