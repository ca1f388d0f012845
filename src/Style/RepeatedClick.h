#pragma once

#include <QMouseEvent>
#include <QPointer>

/// Notices when the second click of a double click would do harm, and any further one that follows as quickly: it hits
/// something else than the first, because things have moved, come or gone meanwhile, or the same button, and would undo
/// what the first has done. A button that may be pressed quickly again and again says `property bool takesEachClick:
/// true`; anything else takes each click unless it says false.
class RepeatedClick {
  public:
    /// To be told of each button of the mouse that goes down in one of our windows, before anything answers to it.
    void press(QObject& window, const QMouseEvent& event);
    /// Whoever has gone elsewhere meanwhile clicks anew.
    void move(const QMouseEvent& event);
    bool isDropped() const { return isDropped_; }

  private:
    bool isRepeated(const QMouseEvent& event) const;
    bool isThere(const QMouseEvent& event) const;

    QPointer<QObject> hit_;  ///< by the first click
    QPointF place_;          ///< of the last one, on the desktop
    quint64 time_ = 0;
    Qt::MouseButton button_ = Qt::NoButton;
    bool isDropped_ = false;
};
