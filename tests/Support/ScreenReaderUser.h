#pragma once

#include "Support/EventLoop.h"

#include <QAccessible>
#include <QStringList>

/// Somebody who hears what the application tells of itself, as long as the object lives. There is one at a time.
class ScreenReaderUser {
  public:
    /// To be called before the application object is made. Only a real display has screen readers.
    static void arrives() { qputenv("QT_LINUX_ACCESSIBILITY_ALWAYS_ON", "1"); }

    ScreenReaderUser() {
        heard_.clear();
        reached_.clear();
        waitUntil([] { return QAccessible::isActive(); });
        before_ = QAccessible::installUpdateHandler(&listen);
    }
    ~ScreenReaderUser() { QAccessible::installUpdateHandler(before_); }
    Q_DISABLE_COPY_MOVE(ScreenReaderUser)

    /// The news since the last call, when all has been said
    static QStringList hears() {
        bool isQuiet = false;
        QTimer::singleShot(std::chrono::milliseconds(300), [&] { isQuiet = true; });
        waitUntil([&] { return isQuiet; });
        return std::exchange(heard_, {});
    }

    /// The same, when something must be found out before it is said
    static QStringList hearsSoon(std::source_location caller = std::source_location::current()) {
        waitUntil([] { return !heard_.isEmpty(); }, caller);
        return hears();
    }

    /// The names of what the keyboard has come to since the last call, as they were then
    static QStringList reached() { return std::exchange(reached_, {}); }

  private:
    static void listen(QAccessibleEvent* event) {
        const bool isFocus = event->type() == QAccessible::Focus;
        if (event->type() != QAccessible::ObjectShow && !isFocus) return;
        const QAccessibleInterface* const object = event->accessibleInterface();
        if (isFocus && object) reached_.append(object->text(QAccessible::Name));
        if (object && object->role() == QAccessible::Notification) heard_.append(object->text(QAccessible::Name));
    }

    static inline QStringList heard_;
    static inline QStringList reached_;
    QAccessible::UpdateHandler before_ = nullptr;
};
