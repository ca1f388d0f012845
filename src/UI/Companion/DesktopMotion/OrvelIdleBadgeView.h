#pragma once

#include "UI/Companion/MotionPlayback/OrvelIdleDockState.h"

#include <QImage>
#include <QQuickPaintedItem>

/// The character's badge, which is left of it at the screen's edge: whole, or peeking out of the edge. It can be
/// pressed and dragged. What moves is the window, which is for the owner to do.
class OrvelIdleBadgeView : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    /// False where nothing can be half transparent.
    Q_PROPERTY(bool blends MEMBER blends_ WRITE setBlends)

  public:
    using Side = OrvelIdleDockState::Side;

    explicit OrvelIdleBadgeView(QQuickItem* parent = nullptr);

    void setImage(const QImage& image);
    void setForm(bool isCollapsed, Side side);
    /// The pointer is near.
    void setHighlighted(bool isHighlighted);
    void setBlends(bool blends);

    /// What is drawn, for the window's outline.
    QRegion outline() const;
    bool isInteracting() const { return drag_.has_value(); }

  Q_SIGNALS:
    void pressed();
    void interactionChanged(bool isInteracting);
    /// Where the window would be if it followed the pointer.
    void dragMoved(QPointF origin);
    void dragEnded();

  protected:
    void paint(QPainter* painter) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseUngrabEvent() override { endDrag(); }

  private:
    struct Drag {
        QPointF start;   ///< of the pointer
        QPointF origin;  ///< of the window
        bool hasMoved = false;
    };

    QRect artworkRect() const;
    QImage picture() const;
    std::optional<Drag> endDrag();

    QImage image_;
    bool isCollapsed_ = false;
    Side side_ = Side::right;
    bool isHighlighted_ = false;
    bool blends_ = true;
    std::optional<Drag> drag_;
};
