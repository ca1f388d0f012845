#pragma once

#include "Capture/Screen/KeyframeProvider.h"
#include "Capture/Sentinel/SentinelObservation.h"
#include "Core/Protocols/CaptureSessionContext.h"

/// Holds the place of the sentinel, which looks closer when something interesting happens. It notices nothing yet.
class LiveContextSentinelCoordinator {
  public:
    explicit LiveContextSentinelCoordinator(const KeyframeProvider&) {}

    void start(const CaptureSessionContext&) {}
    Async<> stop() { co_return; }

    void observe(const SentinelObservation&) {}
};
