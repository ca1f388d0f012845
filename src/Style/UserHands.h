#pragma once

#include "Style/RepeatedClick.h"

#include <QDeadlineTimer>
#include <QQmlEngine>
#include <QTimer>

class QKeyEvent;

/// Whether the user types or drags in one of our windows at this moment. What shows itself waits for that to end, and
/// never takes a key that was meant for something else; nor does the second click of a double click do harm.
/// There is one, on the interface thread.
class UserHands final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool areBusy READ areBusy NOTIFY changed)
    /// They lead the keyboard from one control to the next, and have neither moved the mouse nor pressed another key
    /// since.
    Q_PROPERTY(bool areStepping READ areStepping NOTIFY steppingChanged)

  public:
    static UserHands& shared();
    static UserHands* create(QQmlEngine*, QJSEngine*);

    bool areBusy() const { return areBusy_; }
    bool areStepping() const { return areStepping_; }
    /// Something shows itself. Keys that come now go nowhere, until the user has paused and can have seen it.
    Q_INVOKABLE void dropKeysInFlight();
    /// One of our windows comes in front of other programs by itself. Also a click that comes now was meant for what
    /// lay there, and so is what is typed after it.
    void dropClicksInFlight(const QObject& window);
    /// The user has called something and types there next, whatever has shown itself just before.
    Q_INVOKABLE void takeKeys() { dropping_ = QDeadlineTimer(); }
    /// The user has called a question. Return answers it at once; but letters, and what follows them, were meant for
    /// the text that they go on with.
    Q_INVOKABLE void dropLettersInFlight();
    /// Whether the last thing that they did in our windows was a click.
    Q_INVOKABLE bool isAtMouse() const { return isAtMouse_; }
    bool areKeysDropped() const { return !dropping_.hasExpired(); }

  Q_SIGNALS:
    void changed();
    void steppingChanged();
    /// A button of the mouse goes down there, before anything answers to it.
    void pressed(QObject* window, QPointF place);

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    explicit UserHands(QObject* application);
    void setStepping(bool areStepping);
    void noteKey(const QKeyEvent& key);
    void look();

    QDeadlineTimer typing_;                 ///< goes on until then
    QDeadlineTimer dropping_;               ///< of keys, the same
    QDeadlineTimer droppingLetters_;        ///< only of them, until then
    const QObject* cameInFront_ = nullptr;  ///< by itself; clicks there are dropped as long as keys
    RepeatedClick click_;
    bool isComposing_ = false;
    bool isAtMouse_ = false;
    bool areBusy_ = false;
    bool areStepping_ = false;
    QTimer nextLook_;
};
