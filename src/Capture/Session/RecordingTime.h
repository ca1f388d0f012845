#pragma once

#include "Core/Async/AsyncScope.h"
#include "Core/Protocols/CaptureSessionContext.h"

#include <QObject>

/// Tells how long a recording has been running, notes when it gets long, and says when it has reached its limit.
class RecordingTime final : public QObject {
    Q_OBJECT

  public:
    RecordingTime(Clock& clock, CaptureSessionContext context);

    void start() { work_.start(run()); }
    void stop() { work_.endAll(); }

  Q_SIGNALS:
    void elapsed(qint64 milliseconds);
    void limitReached();

  private:
    Async<> run();
    Async<> countTo(std::chrono::milliseconds end);

    Clock& clock_;
    const CaptureSessionContext context_;
    AsyncScope work_;
};
