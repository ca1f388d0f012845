#pragma once

#include <QQuickPaintedItem>

/// A card with round corners and a soft shadow, which takes `spread` of the item on each side. It needs no graphics
/// card.
class FloatingCard : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)
    Q_PROPERTY(qreal radius MEMBER radius_ NOTIFY changed)
    Q_PROPERTY(qreal spread MEMBER spread_ NOTIFY changed)
    /// How far the shadow lies below the card, a third of `spread` at most
    Q_PROPERTY(qreal drop MEMBER drop_ NOTIFY changed)
    /// How dark the shadow is, from 0 to 1
    Q_PROPERTY(qreal strength MEMBER strength_ NOTIFY changed)

  public:
    FloatingCard();

    void paint(QPainter* painter) override;

  Q_SIGNALS:
    void changed();

  private:
    QColor color_ = Qt::transparent;
    qreal radius_ = 18;
    qreal spread_ = 24;
    qreal drop_ = 0;
    qreal strength_ = 0.22;
};
