#include "UI/Media/Picture.h"

#include "Bundle/Inspection/PictureReader.h"
#include "Core/Async/Background.h"

#include <QPainter>
#include <QQuickWindow>

void Picture::setSource(const MediaSource& source) {
    if (source == source_) return;
    source_ = source;
    Q_EMIT sourceChanged();
    load();
}

void Picture::componentComplete() {
    QQuickPaintedItem::componentComplete();
    load();
}

void Picture::geometryChange(const QRectF& newGeometry, const QRectF& oldGeometry) {
    QQuickPaintedItem::geometryChange(newGeometry, oldGeometry);
    if (newGeometry.size() != oldGeometry.size()) load();
}

void Picture::load() {
    if (!isComponentComplete()) return;
    work_.endAll();
    const qreal pixels = window() ? window()->effectiveDevicePixelRatio() : 1;
    const QSize room = (size() * pixels).toSize();
    if (source_.isEmpty()) {
        image_ = {};
        update();
        setState(State::Empty);
    } else if (!room.isEmpty()) {
        setState(State::Loading);
        work_.start(show(room));
    }
}

Async<> Picture::show(QSize room) {
    const auto mode = isCropped_ ? Qt::KeepAspectRatioByExpanding : Qt::KeepAspectRatio;
    const auto read = [source = source_, room, mode](const std::stop_token& stop) {
        const QImage image = readPicture(source.picture(std::max(room.width(), room.height()), stop));
        return image.isNull() ? image : image.scaled(room, mode, Qt::SmoothTransformation);
    };
    auto picture = co_await inBackground(read).result();
    image_ = picture.error() ? QImage() : picture.take();
    update();
    setState(image_.isNull() ? State::Unavailable : State::Ready);
}

void Picture::setState(State state) {
    if (state == state_) return;
    state_ = state;
    Q_EMIT stateChanged();
}

void Picture::paint(QPainter* painter) {
    if (image_.isNull()) return;
    const auto mode = isCropped_ ? Qt::KeepAspectRatioByExpanding : Qt::KeepAspectRatio;
    QRectF place({}, QSizeF(image_.size()).scaled(size(), mode));
    place.moveCenter(boundingRect().center());
    const qreal scale = place.width() / image_.width();

    QBrush brush(image_);
    brush.setTransform(QTransform::fromTranslate(place.x(), place.y()).scale(scale, scale));
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter->setPen(Qt::NoPen);
    painter->setBrush(brush);
    painter->drawRoundedRect(place & boundingRect(), radius_, radius_);
}
