#include "Style/Icon.h"

#include <QPainter>

Icon::Icon(QQuickItem* parent) : QQuickPaintedItem(parent) {
    setImplicitSize(16, 16);
    drawing_.setAspectRatioMode(Qt::KeepAspectRatio);
}

void Icon::setName(const QString& name) {
    if (name == name_) return;
    name_ = name;
    if (!name.isEmpty()) drawing_.load(QStringLiteral(":/symbols/%1.svg").arg(name));
    update();
    Q_EMIT nameChanged();
}

void Icon::setColor(const QColor& color) {
    if (color == color_) return;
    color_ = color;
    update();
    Q_EMIT colorChanged();
}

void Icon::paint(QPainter* painter) {
    if (name_.isEmpty()) return;
    drawing_.render(painter, boundingRect());
    painter->setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter->fillRect(boundingRect(), color_);
}
