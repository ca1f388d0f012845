#include "UI/Companion/DesktopMotion/OrvelIdleBadgeView.h"

#include "UI/Companion/MotionPlayback/Silhouette.h"

#include <QPainter>
#include <QQuickWindow>

#include <algorithm>
#include <cmath>

OrvelIdleBadgeView::OrvelIdleBadgeView(QQuickItem* parent) : QQuickPaintedItem(parent) {
    connect(this, &OrvelIdleBadgeView::changed, this, [this] { update(); });
}

void OrvelIdleBadgeView::setImage(const QImage& image) {
    image_ = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    update();
}

QRect OrvelIdleBadgeView::artworkRect() const {
    constexpr QSizeF whole(84, 112);
    const QSizeF size = whole * std::min(1.0, height() / whole.height());
    // What is wider than the item is hidden by the screen's edge.
    const double left = width() >= size.width() ? (width() - size.width()) / 2 : isAtLeft_ ? width() - size.width() : 0;
    const QRectF place(QPointF(left, (height() - size.height()) / 2), size);
    QRectF rect({}, QSizeF(image_.size()).scaled(size, Qt::KeepAspectRatio));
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
    if (drawn.isNull()) return {};
    return Silhouette::outline(drawn, rect.size()).translated(rect.topLeft()) & boundingRect().toRect();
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
