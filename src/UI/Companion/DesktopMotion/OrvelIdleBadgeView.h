#pragma once

#include <QImage>
#include <QQuickPaintedItem>

/// The character's badge, which is left of it at the screen's edge: whole, or peeking out of the edge when the item is
/// narrower than the badge.
class OrvelIdleBadgeView : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    /// The edge; else it is the right one.
    Q_PROPERTY(bool isAtLeft MEMBER isAtLeft_ NOTIFY changed)
    /// The pointer is on it.
    Q_PROPERTY(bool isHighlighted MEMBER isHighlighted_ NOTIFY changed)
    /// False where nothing can be half transparent.
    Q_PROPERTY(bool blends MEMBER blends_ NOTIFY changed)

  public:
    explicit OrvelIdleBadgeView(QQuickItem* parent = nullptr);

    void setImage(const QImage& image);

    /// What is drawn, for the window's outline.
    QRegion outline() const;

  Q_SIGNALS:
    void changed();

  protected:
    void paint(QPainter* painter) override;

  private:
    QRect artworkRect() const;
    QImage picture() const;

    QImage image_;
    bool isAtLeft_ = false;
    bool isHighlighted_ = false;
    bool blends_ = true;
};
