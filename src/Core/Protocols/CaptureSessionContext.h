#pragma once

#include "Core/Protocols/SessionEventRecorder.h"

/// What every collector gets when a recording starts. All copies share one clock and one recorder.
struct CaptureSessionContext {
    SessionDescriptor descriptor;  ///< as it was at the start: without an end
    QString workingDirectory;      ///< the session folder, absolute; collectors put their files below it
    std::shared_ptr<SessionClock> clock;
    std::shared_ptr<SessionEventRecorder> recorder;
};
