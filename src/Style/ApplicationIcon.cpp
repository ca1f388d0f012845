#include "Style/ApplicationIcon.h"

#include <QFileInfo>

ApplicationIcon::ApplicationIcon(QQuickItem* parent) : QQuickPaintedItem(parent) { setImplicitSize(28, 28); }

void ApplicationIcon::setName(const QString& name) {
    if (name == name_) return;
    name_ = name;
    icon_ = QFileInfo(name).isAbsolute() ? QIcon(name) : QIcon::fromTheme(name);
    if (icon_.availableSizes().isEmpty()) icon_ = QIcon();
    update();
    Q_EMIT nameChanged();
}

void ApplicationIcon::paint(QPainter* painter) { icon_.paint(painter, boundingRect().toAlignedRect()); }
