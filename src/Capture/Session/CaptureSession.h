#pragma once

#include "Capture/Markers/FocusMarkers.h"
#include "Capture/Session/RecordingTime.h"
#include "Capture/Session/SessionFolder.h"

/// One recording, from its folder to its result: what SessionStart brings to life and SessionStop ends. Gone with this
/// object is all that could still act for it, so that nothing late reaches the next recording.
struct CaptureSession {
    /// Makes the folder and the equipment; nothing runs yet. `state` and `clock` outlive it. Throws a
    /// CaptureSessionError.
    CaptureSession(Clock& clock, const QString& captureRoot, const QString& localeIdentifier,
                   const CaptureSessionState& state, const EquipmentMaker& makeEquipment,
                   std::function<void(float)> levelHandler);

    /// Takes nothing more in, from the microphone, the keyboard and the pointer, and soon nothing from other programs.
    /// The first step of every end.
    void closeIntake();

    SessionFolder folder;
    const CaptureSessionContext context;
    SessionFailures failures;
    const SessionEquipment equipment;
    FocusMarkers markers;
    RecordingTime time;
};
