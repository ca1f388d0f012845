#include "Platform/WindowOverview.h"

#include "Core/Async/NextSignal.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusVariant>

namespace {

const QString shell = QStringLiteral("org.gnome.Shell");
const QString path = QStringLiteral("/org/gnome/Shell");
const QString properties = QStringLiteral("org.freedesktop.DBus.Properties");
const QString overviewActive = QStringLiteral("OverviewActive");

}  // namespace

WindowOverview::WindowOverview() {
    closing_.setSingleShot(true);
    closing_.setInterval(500);
    QDBusConnection::sessionBus().connect(shell, path, properties, QStringLiteral("PropertiesChanged"), this,
                                          SLOT(noticeProperties(QString, QVariantMap)));
}

/// Asks each time: the desktop tells of a change only when it has nothing to draw, and may start anew meanwhile.
Async<bool> WindowOverview::isShown() const {
    if (closing_.isActive()) co_return true;
    QDBusMessage question = QDBusMessage::createMethodCall(shell, path, properties, QStringLiteral("Get"));
    question << shell << overviewActive;
    question.setAutoStartService(false);
    constexpr int timeoutMs = 1000;
    QDBusPendingCallWatcher answer(QDBusConnection::sessionBus().asyncCall(question, timeoutMs));
    // Without a bus it has failed already, and tells nobody.
    if (!answer.isFinished()) co_await nextSignal(answer, &QDBusPendingCallWatcher::finished);
    const QDBusPendingReply<QDBusVariant> reply = answer;
    if (reply.isValid()) co_return reply.value().variant().toBool() || closing_.isActive();
    const QDBusError error = reply.error();
    const bool hasNone = error.type() == QDBusError::Disconnected ||
                         error.name() == QStringLiteral("org.freedesktop.DBus.Error.NameHasNoOwner");
    co_return !hasNone;
}

void WindowOverview::noticeProperties(const QString& interface, const QVariantMap& changed) {
    if (interface == shell && changed.contains(overviewActive) && !changed.value(overviewActive).toBool()) {
        closing_.start();
    }
}
