#pragma once

#include "Capture/Session/CaptureSession.h"

/// What a recording has gathered so far, as if it ended at this time since its start: the calendar may have been set
/// meanwhile. How it ended and how complete it is are left open.
CaptureSessionResult recordedSoFar(const CaptureSession& session, qint64 offsetMs);

/// What is noted of a recording once it ends: when the session was locked, and that the narration still has to be
/// transcribed, if it is transcribed from its file at all.
std::vector<SessionEventRecorder::Observation> closingNotes(const CaptureSession& session, qint64 offsetMs);

/// What is left of a running recording when the process ends at this moment, whole enough to be made a task.
CaptureSessionResult interruptedRecording(const CaptureSession& session);
