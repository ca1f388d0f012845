#include "UI/Companion/DesktopMotion/OrvelIdleBadgeView.h"

#include "UI/Companion/MotionPlayback/Silhouette.h"

#include <QPainter>
#include <QQuickWindow>

#include <algorithm>
#include <cmath>
#include <utility>

OrvelIdleBadgeView::OrvelIdleBadgeView(QQuickItem* parent) : QQuickPaintedItem(parent) {
    setAcceptedMouseButtons(Qt::LeftButton);
}

void OrvelIdleBadgeView::setImage(const QImage& image) {
    image_ = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    update();
}

void OrvelIdleBadgeView::setForm(bool isCollapsed, Side side) {
    isCollapsed_ = isCollapsed;
    side_ = side;
    update();
}

void OrvelIdleBadgeView::setHighlighted(bool isHighlighted) {
    if (std::exchange(isHighlighted_, isHighlighted) != isHighlighted) update();
}

void OrvelIdleBadgeView::setBlends(bool blends) {
    blends_ = blends;
    update();
}

QRect OrvelIdleBadgeView::artworkRect() const {
    const double widest = isCollapsed_ ? 42 : std::min(width(), 84.0);
    const double highest = std::min(height(), isCollapsed_ ? 56.0 : 112.0);
    // The collapsed one is wider than its window: the screen's edge hides the rest.
    const double left = side_ == Side::left ? width() - widest : 0;
    const QRectF place(left, (height() - highest) / 2, widest, highest);
    QRectF rect({}, QSizeF(image_.size()).scaled(place.size(), Qt::KeepAspectRatio));
    rect.moveCenter(place.center());
    return rect.toRect();
}

QImage OrvelIdleBadgeView::picture() const {
    const qreal scale = window() ? window()->effectiveDevicePixelRatio() : 1;
    const QSize size = artworkRect().size() * scale;
    if (image_.isNull() || size.isEmpty()) return {};
    QImage picture = image_.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    if (!blends_) Silhouette::makeSolid(picture);
    return picture;
}

QRegion OrvelIdleBadgeView::outline() const {
    const QRect rect = artworkRect();
    const QImage drawn = picture();
    return drawn.isNull() ? QRegion() : Silhouette::outline(drawn, rect.size()).translated(rect.topLeft());
}

void OrvelIdleBadgeView::paint(QPainter* painter) {
    const QImage drawn = picture();
    const QRectF rect = artworkRect();
    if (isHighlighted_ && blends_ && !drawn.isNull()) {
        // The silhouette in white all around, fainter the farther away, looks like a blurred one.
        constexpr int blur = 3, directions = 12;
        QImage light = drawn;
        QPainter tint(&light);
        tint.setCompositionMode(QPainter::CompositionMode_SourceIn);
        tint.fillRect(light.rect(), QColor::fromRgbF(0.92F, 0.92F, 0.92F));
        tint.end();
        painter->setOpacity(0.55 / directions * 2);
        for (int distance = 1; distance <= blur; ++distance) {
            for (int direction = 0; direction < directions; ++direction) {
                const double angle = 2 * M_PI * direction / directions;
                painter->drawImage(rect.translated(distance * std::cos(angle), distance * std::sin(angle)), light);
            }
        }
        painter->setOpacity(1);
    }
    painter->drawImage(rect, drawn);
}

void OrvelIdleBadgeView::mousePressEvent(QMouseEvent* event) {
    drag_ = Drag{event->globalPosition(), window()->position()};
    Q_EMIT interactionChanged(true);
}

void OrvelIdleBadgeView::mouseMoveEvent(QMouseEvent* event) {
    constexpr double leastDistance = 8;
    if (!drag_) return;
    const QPointF way = event->globalPosition() - drag_->start;
    drag_->hasMoved = drag_->hasMoved || std::hypot(way.x(), way.y()) >= leastDistance;
    if (drag_->hasMoved) Q_EMIT dragMoved(drag_->origin + way);
}

std::optional<OrvelIdleBadgeView::Drag> OrvelIdleBadgeView::endDrag() {
    auto drag = std::exchange(drag_, std::nullopt);
    if (drag) Q_EMIT interactionChanged(false);
    return drag;
}

void OrvelIdleBadgeView::mouseReleaseEvent(QMouseEvent* /*event*/) {
    const auto drag = endDrag();
    if (!drag) return;
    if (drag->hasMoved) {
        Q_EMIT dragEnded();
    } else {
        Q_EMIT pressed();
    }
}
