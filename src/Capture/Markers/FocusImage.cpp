#include "Capture/Markers/FocusImage.h"

#include <QFontMetricsF>
#include <QPainter>
#include <QPolygonF>

#include <algorithm>
#include <cmath>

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

/// Gives the area that it surrounds.
QRectF paintOutline(QPainter& painter, FocusGestureKind kind, const QPolygonF& points, double width) {
    painter.setPen(QPen(FocusImage::markColor, std::max(width / 320, 4.0), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(Qt::NoBrush);
    if (kind == FocusGestureKind::region) {
        painter.drawPolygon(points);
        return points.boundingRect();
    }
    const double radius = std::max(width / 45, 22.0);
    painter.drawEllipse(points.front(), radius, radius);
    return QRectF(points.front(), QSizeF(0, 0)).adjusted(-radius, -radius, radius, radius);
}

/// On its corners the disc with the number stands beside the mark.
QRectF placesAround(const QRectF& mark, FocusGestureKind kind, double discRadius) {
    // Disc and circle touch each other on the diagonal. The corner of a region may be part of what is marked.
    const double diagonal = std::sqrt(0.5);
    const double cornerToCircle = kind == FocusGestureKind::point ? mark.width() / 2 * (1 - diagonal) : 0;
    const double outwards = discRadius * diagonal - cornerToCircle;
    return mark.adjusted(-outwards, -outwards, outwards, outwards);
}

QRectF roomFor(double discRadius, const QRectF& picture) {
    return picture.adjusted(discRadius, discRadius, -discRadius, -discRadius);
}

/// How much there is to see in a part of the picture: letters and lines count, plain areas don't.
int detail(const QImage& image, const QRectF& part) {
    constexpr int visibleStep = 24;
    const QRect pixels = part.toAlignedRect() & image.rect().adjusted(1, 1, 0, 0);
    int steps = 0;
    for (int y = pixels.top(); y <= pixels.bottom(); ++y) {
        for (int x = pixels.left(); x <= pixels.right(); ++x) {
            steps += std::abs(qGray(image.pixel(x, y)) - qGray(image.pixel(x - 1, y - 1))) > visibleStep;
        }
    }
    return steps;
}

/// Where the number hides the least of the picture.
QRectF discBeside(const QRectF& mark, FocusGestureKind kind, double diameter, const QImage& image) {
    const QRectF picture = image.rect();
    const QRectF places = placesAround(mark, kind, diameter / 2);
    QRectF best(0, 0, diameter, diameter);
    best.moveCenter(FocusImage::numberPlace(mark, kind, diameter / 2, picture));
    int leastDetail = detail(image, best);
    for (const QPointF& place : {places.topRight(), places.topLeft(), places.bottomRight(), places.bottomLeft()}) {
        if (!roomFor(diameter / 2, picture).contains(place)) continue;
        QRectF disc = best;
        disc.moveCenter(place);
        const int hidden = detail(image, disc);
        if (hidden >= leastDetail) continue;
        best = disc;
        leastDetail = hidden;
    }
    return best;
}

void paintNumber(QPainter& painter, int number, const QRectF& badge) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor::fromRgbF(0.05F, 0.35F, 0.36F, 0.95F));
    painter.drawEllipse(badge);

    QFont font;
    font.setPixelSize(qRound(0.56 * badge.width()));
    font.setBold(true);
    painter.setFont(font);
    painter.setPen(Qt::white);
    const QString text = QString::number(number);
    painter.drawText(badge.center() - QFontMetricsF(font).tightBoundingRect(text).center(), text);
}

}  // namespace

QPointF FocusImage::numberPlace(const QRectF& mark, FocusGestureKind kind, double discRadius, const QRectF& picture) {
    const QRectF places = placesAround(mark, kind, discRadius);
    const QRectF room = roomFor(discRadius, picture);
    const double x = places.right() <= room.right() ? places.right() : places.left();
    const double y = places.top() >= room.top() ? places.top() : places.bottom();
    return {std::max(std::min(x, room.right()), room.left()), std::max(std::min(y, room.bottom()), room.top())};
}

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
    const QRectF mark = paintOutline(painter, gesture.kind, places, image.width());
    const double diameter = std::max(image.width() * 0.03125, 34.0);
    paintNumber(painter, markerNumber, discBeside(mark, gesture.kind, diameter, image));
    return annotated;
}
