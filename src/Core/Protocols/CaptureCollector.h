#pragma once

#include "Core/Async/Async.h"
#include "Core/Models/Capture/CollectorReadiness.h"
#include "Core/Protocols/CaptureSessionContext.h"

/// Gathers one kind of evidence during one recording.
///
/// The capture service asks all collectors whether they are ready, then starts them one after another, then stops
/// them; it calls on the interface thread. A collector serves one recording.
class CaptureCollector {
  public:
    virtual ~CaptureCollector() = default;

    virtual CaptureChannel channel() const = 0;

    /// Never throws: a problem is an answer with status `failed` and a message for the user. A collector that has
    /// nothing to check is ready.
    virtual Async<CollectorReadiness> prepare() { co_return {.channel = channel(), .status = CollectorStatus::ready}; }

    /// Throws when collecting can't begin.
    virtual Async<> start(CaptureSessionContext context) = 0;

    /// Finishes pending work within a time limit of its own. Never throws; harmless when nothing was started.
    virtual Async<> stop() = 0;
};
