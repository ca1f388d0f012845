#pragma once

#include <QQuickItem>
#include <QTimer>

/// Takes hold of the character for the pointer, whatever is drawn of it at the moment: what goes less than 8 pixels is
/// a click, anything else a drag. The second click of a double click is none, or it would undo the first. It lies under
/// the drawings, which take no presses themselves and may change meanwhile.
class FigureGrip final : public QQuickItem {
    Q_OBJECT

  public:
    explicit FigureGrip(QQuickItem* parent);

    /// From the press to the release.
    bool isHeld() const { return press_.has_value(); }

  Q_SIGNALS:
    void pressed(QPointF place);
    /// All the way since the press, and the pointer in the desktop's coordinates.
    void dragged(QPointF way, QPointF pointer);
    /// In the item's coordinates. Comes before the release, which may change what is drawn.
    void clicked(QPointF place);
    void released(bool wasDragged);

  protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseUngrabEvent() override { release({}); }

  private:
    struct Press {
        QPointF start;
        bool isRepeated = false;
        bool hasMoved = false;
    };

    void release(std::optional<QPointF> place);
    void noticeLostRelease();

    std::optional<Press> press_;
    QTimer watch_;
    bool wasUp_ = false;
};
