#pragma once

#include <QPainterPath>
#include <QQuickPaintedItem>

/// A thin line with a soft light around it, for the object that the pointer or the keyboard is on.
class ObjectGlow final : public QQuickPaintedItem {
  public:
    explicit ObjectGlow(QQuickItem* parent) : QQuickPaintedItem(parent) { setAntialiasing(true); }

    void show(const QPainterPath& line, const QColor& color);
    void paint(QPainter* painter) override;

  private:
    QPainterPath line_;
    QColor color_;
};
