#include "Platform/HiddenMemory.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>

#include <sys/prctl.h>

void hideMemory() {
    // The desktop's portal, which tells whether the user likes dark windows, answers nobody whose process it can't look
    // at. But it looks only once: so it is asked something first, no matter what.
    QDBusMessage question = QDBusMessage::createMethodCall(
        QStringLiteral("org.freedesktop.portal.Desktop"), QStringLiteral("/org/freedesktop/portal/desktop"),
        QStringLiteral("org.freedesktop.portal.Settings"), QStringLiteral("Read"));
    question << QStringLiteral("org.freedesktop.appearance") << QStringLiteral("color-scheme");
    const auto* answer = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(question));
    QObject::connect(answer, &QDBusPendingCallWatcher::finished, [](QDBusPendingCallWatcher* finished) {
        if (::prctl(PR_SET_DUMPABLE, 0) != 0) qWarning("The memory of this process can't be hidden.");
        finished->deleteLater();
    });
}
