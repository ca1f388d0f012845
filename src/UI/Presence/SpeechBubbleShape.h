#pragma once

#include <QPainterPath>
#include <QQuickPaintedItem>

/// What a speech bubble is written on: a card, if wanted with a tail that points to the left.
class SpeechBubbleShape : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool hasTail MEMBER hasTail_ NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)
    Q_PROPERTY(QColor border MEMBER border_ NOTIFY changed)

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
};
