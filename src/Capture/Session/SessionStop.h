#pragma once

#include "Capture/Session/CaptureSession.h"

/// Ends a running recording and puts its result together.
///
/// It can't fail: what is missing becomes a failure reason and a gap among the events. It takes as long as the
/// collectors need, each of which keeps a time limit of its own.
class SessionStop {
  public:
    /// The recording ends at this moment.
    SessionStop(CaptureSession& session, CaptureStopReason reason);

    /// Since the start of the recording.
    qint64 offsetMs() const { return offsetMs_; }

    Async<CaptureSessionResult> run();

  private:
    Async<> stopCollectors();
    Async<ScreenObservationResult> lookAgain();
    void recordEnd(const ScreenObservationResult& lastLook) const;

    CaptureSession& session_;
    const CaptureStopReason reason_;
    const qint64 offsetMs_;
};
