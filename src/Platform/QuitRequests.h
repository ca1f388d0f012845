#pragma once

#include "Core/Files/FileDescriptor.h"

#include <QObject>
#include <QSocketNotifier>

#include <memory>

/// Tells when the system wants the application to quit: by a signal (SIGTERM, SIGINT, SIGHUP), as when the user logs
/// out. The process then lives on until it ends by itself. One object in a process; without it a signal ends the
/// process at once.
class QuitRequests final : public QObject {
    Q_OBJECT

  public:
    QuitRequests();
    ~QuitRequests() override;

  Q_SIGNALS:
    void requested();

  private:
    FileDescriptor signals_;
    std::unique_ptr<QSocketNotifier> arrived_;
};
