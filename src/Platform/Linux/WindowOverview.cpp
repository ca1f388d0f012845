#include "Platform/WindowOverview.h"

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

WindowOverview::WindowOverview()
    : shell_(shell, QDBusConnection::sessionBus(), QDBusServiceWatcher::WatchForOwnerChange) {
    closing_.setSingleShot(true);
    closing_.setInterval(500);  // the windows return to their places
    QDBusConnection::sessionBus().connect(shell, path, properties, QStringLiteral("PropertiesChanged"), this,
                                          SLOT(noticeProperties(QString, QVariantMap)));
    // It may end with its overview open, and begin with it.
    connect(&shell_, &QDBusServiceWatcher::serviceOwnerChanged, this, &WindowOverview::ask);
    ask();
}

void WindowOverview::ask() {
    if (!QDBusConnection::sessionBus().isConnected()) return;
    isOpen_ = true;
    QDBusMessage question = QDBusMessage::createMethodCall(shell, path, properties, QStringLiteral("Get"));
    question << shell << overviewActive;
    question.setAutoStartService(false);
    const auto* answer = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(question), this);
    connect(answer, &QDBusPendingCallWatcher::finished, this, [this](QDBusPendingCallWatcher* finished) {
        const QDBusPendingReply<QDBusVariant> reply = *finished;
        isOpen_ = reply.isValid() && reply.value().variant().toBool();  // other desktops have none
        finished->deleteLater();
    });
}

void WindowOverview::noticeProperties(const QString& interface, const QVariantMap& changed) {
    if (interface != shell || !changed.contains(overviewActive)) return;
    isOpen_ = changed.value(overviewActive).toBool();
    if (!isOpen_) closing_.start();
}
