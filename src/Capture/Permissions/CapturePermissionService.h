#pragma once

#include "Capture/Permissions/CapturePermissionProbes.h"
#include "Core/Models/Capture/PermissionSnapshot.h"
#include "Core/Time/Clock.h"

/// Tells what a recording may and can use right now, and asks for what is missing. Nothing here throws: what can't be
/// found out counts as not available. For the interface thread.
///
/// The language matters for the speech model only.
class CapturePermissionService {
  public:
    explicit CapturePermissionService(Clock& clock, CapturePermissionProbes probes = {});

    Async<PermissionSnapshot> snapshot(QString localeIdentifier);

    /// Ask for one of them, and tell what is there then.
    Async<PermissionSnapshot> requestScreenRecording(QString localeIdentifier);
    Async<PermissionSnapshot> requestMicrophone(QString localeIdentifier) { return snapshot(localeIdentifier); }
    Async<PermissionSnapshot> requestAccessibility(QString localeIdentifier);

    /// Waits until a microphone has come, or the only one has gone.
    Async<> microphoneChange(bool wasConnected) { return probes_.microphoneChange(wasConnected); }
    Async<bool> screenRecordingReady();
    /// In such a session nothing can be recorded, whatever is asked for.
    bool isWaylandSession() const { return probes_.isWaylandSession(); }
    Async<bool> isSpeechModelReady(QString localeIdentifier);

  private:
    Clock& clock_;
    const CapturePermissionProbes probes_;
    bool hasRequestedScreenAccess_ = false;
};
