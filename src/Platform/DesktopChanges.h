#pragma once

#include <QObject>
#include <QTimer>

#include <memory>

class X11EventSource;

/// Tells when windows of any program have come, gone, moved or changed their order; some ten times a second at most.
/// For the interface thread.
class DesktopChanges final : public QObject {
    Q_OBJECT

  public:
    /// Throws X11ConnectionLost when there is no desktop.
    DesktopChanges();
    ~DesktopChanges() override;

  Q_SIGNALS:
    void changed();

  private:
    QTimer pause_;
    std::unique_ptr<X11EventSource> events_;
};
