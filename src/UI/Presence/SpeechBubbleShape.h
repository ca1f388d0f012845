#pragma once

#include <QPainterPath>
#include <QQuickPaintedItem>

/// What a speech bubble is written on: a card with a soft shadow, and if wanted with a tail that points to the left.
/// The item is larger than the card by `shadow` on every side.
class SpeechBubbleShape : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool hasTail MEMBER hasTail_ NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)
    Q_PROPERTY(QColor border MEMBER border_ NOTIFY changed)
    Q_PROPERTY(int shadow MEMBER shadow_ CONSTANT)

  public:
    explicit SpeechBubbleShape(QQuickItem* parent = nullptr);

  Q_SIGNALS:
    void changed();

  protected:
    void paint(QPainter* painter) override;

  private:
    QPainterPath card() const;

    bool hasTail_ = false;
    QColor color_;
    QColor border_;
    int shadow_ = 12;
};
