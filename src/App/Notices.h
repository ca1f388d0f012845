#pragma once

#include <QQmlEngine>
#include <QUuid>

#include <exception>

/// The message that waits to be read at one place of the interface, such as the main window. A new one takes the place
/// of the last.
class Notices : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(bool isShown READ isShown NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString message READ message NOTIFY changed)

  public:
    /// With `showsDesktopBubble`, the character on the desktop tells it too.
    void post(const QString& title, const QString& message, bool showsDesktopBubble = false);
    /// The way by which a failure reaches the user.
    void present(const std::exception_ptr& error, const QString& title);
    Q_INVOKABLE void dismiss();

    bool isShown() const { return !id_.isNull(); }
    /// Another one for each message, also when the same comes again; null without one.
    const QUuid& id() const { return id_; }
    const QString& title() const { return title_; }
    const QString& message() const { return message_; }
    bool showsDesktopBubble() const { return showsDesktopBubble_; }

  Q_SIGNALS:
    void changed();

  private:
    QUuid id_;
    QString title_;
    QString message_;
    bool showsDesktopBubble_ = false;
};
