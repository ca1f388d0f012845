#pragma once

#include <QObject>
#include <QVariantMap>

/// The application as the desktop knows it: whoever starts it again, or chooses it in a menu, gets the one that runs.
class SingleInstance final : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.Application")

  public:
    /// From now on this process answers, until this object is gone. Without a session bus nobody asks, and nothing
    /// happens.
    SingleInstance();
    ~SingleInstance() override;

    /// Asks the one that runs to show itself, and waits until it does; false when it does not answer. The desktop then
    /// knows that what it has started is there.
    static bool activateRunning();

    // The names are those of the desktop's interface.
    Q_SLOT void Activate(const QVariantMap& platformData);
    Q_SLOT void Open(const QStringList& uris, const QVariantMap& platformData);

  Q_SIGNALS:
    void activated();
};
