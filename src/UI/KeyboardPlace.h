#pragma once

#include <QPointer>
#include <QQuickWindow>
#include <QTimer>

#include <deque>

/// Keeps the keyboard at something in a window that can be used and has a name. A control may vanish while it has the
/// keyboard: the row it is in is removed, or its page is made anew. If nobody has given the keyboard to another, it
/// then goes to the control of the same name that has come in its place, or else to the nearest one, but never to one
/// that removes something or is the main action of its place: the next key may have been meant for what is gone. Who
/// has left a control for the page around it does not get it back. One that only can't be used for a moment is waited
/// for. For the interface thread.
class KeyboardPlace final : public QObject {
    Q_OBJECT

  public:
    /// Belongs to the window.
    explicit KeyboardPlace(QQuickWindow& window);

  protected:
    bool eventFilter(QObject* window, QEvent* event) override;

  private Q_SLOTS:
    void noteCursor();

  private:
    /// An item around a control, and where the control was in it
    struct Surroundings {
        QPointer<QQuickItem> item;
        QPointF place;
    };
    struct Control {
        QPointer<QQuickItem> item;
        QString name;
        QVariant cursor;                   ///< of a text
        std::vector<Surroundings> around;  ///< from the inside out
    };

    void follow();
    void remember(QQuickItem& item);
    void settle();
    bool isBeside(const QQuickItem* item, const Control& control) const;
    QQuickItem* successor(const Control& gone) const;
    void give(QQuickItem& item, Control& gone);

    QQuickWindow& window_;
    std::deque<Control> controls_;  ///< that had the keyboard, the last one at the end
    QPointer<QQuickItem> given_;    ///< has got the keyboard from this object, and no key has come since
    QTimer settling_{this};
    bool wasHidden_ = false;
};
