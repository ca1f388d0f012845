#pragma once

#include "Capture/Sentinel/CaptureDirective.h"
#include "Capture/Sentinel/SentinelObservation.h"
#include "Core/Async/Async.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Time/Clock.h"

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

/// Decides how closely to look at what a collector has observed: by the rules, and where they leave a doubt, with the
/// help of a model, if there is one.
///
/// It asks the model at most once in 1.5 seconds and waits no longer than that. A model that does not help makes the
/// capture wider. For the interface thread.
class LocalModelLiveContextSentinel {
  public:
    LocalModelLiveContextSentinel(Clock& clock, std::unique_ptr<SentinelInferenceClient> model)
        : clock_(clock), model_(std::move(model)) {}

    void prepare();
    Async<CaptureDirective> decide(SentinelObservation observation);

  private:
    Async<CaptureDirective> consult(SentinelObservation observation);

    Clock& clock_;
    const std::unique_ptr<SentinelInferenceClient> model_;
    std::optional<std::chrono::nanoseconds> lastInvocation_;
    AsyncScope preparation_;
};
