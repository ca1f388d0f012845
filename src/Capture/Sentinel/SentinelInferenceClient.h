#pragma once

#include "Capture/Sentinel/SentinelObservation.h"
#include "Core/Async/Async.h"

/// A model that judges what the rules can't. For the interface thread, which it does not block.
class SentinelInferenceClient {
  public:
    virtual ~SentinelInferenceClient() = default;

    virtual QString modelID() const = 0;
    virtual QString modelVersion() const = 0;

    /// Called once, before the first question, which may come before this has ended.
    virtual Async<> prepare() = 0;

    /// Answers with the members of a CaptureDirective from "schemaVersion" to "confidence", as a JSON object.
    virtual Async<QByteArray> infer(SentinelObservation observation) = 0;
};
