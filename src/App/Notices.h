#pragma once

#include <QQmlEngine>
#include <QUuid>

#include <exception>
#include <functional>

/// The message that waits to be read at one place of the interface, such as the main window. A new one takes the place
/// of the last.
class Notices : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(bool isShown READ isShown NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString message READ message NOTIFY changed)
    /// What the user can do about it, besides reading; mostly empty.
    Q_PROPERTY(QString wayOut READ wayOut NOTIFY changed)
    /// The message asks what shall become of the changes on the page of a task.
    Q_PROPERTY(bool isAboutEdits READ isAboutEdits NOTIFY changed)
    /// It answers what the user has done just now. Others wait until their hands rest.
    Q_PROPERTY(bool isCalled READ isCalled NOTIFY changed)

  public:
    /// With `showsDesktopBubble`, the character on the desktop tells it too.
    void post(const QString& title, const QString& message, bool showsDesktopBubble = false);
    /// A message with one more button. It has the name `wayOut` and does `takeWayOut`.
    void offer(const QString& title, const QString& message, const QString& wayOut, std::function<void()> takeWayOut);
    /// The way by which a failure reaches the user.
    void present(const std::exception_ptr& error, const QString& title);
    /// For what the user has called, just now or before a save, and what must wait until the changes on the page of a
    /// task are saved or discarded. When they have decided, it goes on with `afterwards`.
    void askToFinishEdits(const QString& message, std::function<void()> afterwards, bool isCalledNow = true);
    Q_INVOKABLE void dismiss();
    Q_INVOKABLE void takeWayOut();
    /// From now on the user reads here of the failures that nobody awaits, from whatever thread.
    void tellUnawaitedFailures();

    bool isShown() const { return !id_.isNull(); }
    /// Another one for each message, also when the same comes again; null without one.
    const QUuid& id() const { return id_; }
    const QString& title() const { return title_; }
    const QString& message() const { return message_; }
    const QString& wayOut() const { return wayOut_; }
    bool showsDesktopBubble() const { return showsDesktopBubble_; }
    bool isAboutEdits() const { return afterEdits_ != nullptr; }
    bool isCalled() const { return isCalled_; }
    const std::function<void()>& afterEdits() const { return afterEdits_; }

  Q_SIGNALS:
    void changed();

  private:
    void show(const QString& title, const QString& message, bool showsDesktopBubble);

    QUuid id_;
    QString title_;
    QString message_;
    QString wayOut_;
    std::function<void()> takeWayOut_;
    bool showsDesktopBubble_ = false;
    bool isCalled_ = false;
    std::function<void()> afterEdits_;
};
