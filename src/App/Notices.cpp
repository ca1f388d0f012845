#include "App/Notices.h"

#include "Core/Error.h"

void Notices::post(const QString& title, const QString& message, bool showsDesktopBubble) {
    id_ = QUuid::createUuid();
    title_ = title;
    message_ = message;
    showsDesktopBubble_ = showsDesktopBubble;
    Q_EMIT changed();
}

void Notices::present(const std::exception_ptr& error, const QString& title) { post(title, messageOf(error)); }

void Notices::dismiss() {
    if (!isShown()) return;
    id_ = {};
    title_.clear();
    message_.clear();
    Q_EMIT changed();
}
