#pragma once

#include "Core/Models/Capture/CollectorReadiness.h"
#include "Core/Protocols/CaptureSessionContext.h"

#include <QCoro/QCoroTask>

/// Gathers one kind of evidence during one recording.
///
/// The capture service asks all collectors whether they are ready, then starts them one after another, then stops
/// them; it calls on the interface thread. A collector serves one recording.
class CaptureCollector {
  public:
    virtual ~CaptureCollector() = default;

    virtual CaptureChannel channel() const = 0;

    /// Never throws: a problem is an answer with status `failed` and a message for the user.
    virtual QCoro::Task<CollectorReadiness> prepare() = 0;

    /// Throws when collecting can't begin.
    virtual QCoro::Task<> start(CaptureSessionContext context) = 0;

    /// Finishes pending work within a time limit of its own. Never throws; harmless when nothing was started.
    virtual QCoro::Task<> stop() = 0;
};
