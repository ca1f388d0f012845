#pragma once

#include "Capture/Session/CaptureSession.h"

/// Brings a recording to life: one collector after the other, then the markers, then a first look at the screen.
///
/// A stop may be asked for at any time meanwhile. It shows in the state, which is looked at after every wait.
class SessionStart {
  public:
    SessionStart(CaptureSession& session, const CaptureSessionState& state) : session_(session), state_(state) {}

    /// Returns when everything runs. Otherwise throws, and everything that was started has been stopped again.
    Async<> run();

  private:
    Async<> startAll();
    Async<> requireReadiness();
    Async<> startInteraction();
    Async<> startTranscription();
    Async<> stopAll();

    template <typename T>
    Async<T> step(Async<T> work);

    CaptureSession& session_;
    const CaptureSessionState& state_;
};
