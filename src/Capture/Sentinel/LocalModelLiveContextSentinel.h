#pragma once

#include "Capture/Sentinel/CaptureDirective.h"
#include "Capture/Sentinel/SentinelInferenceClient.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Time/Clock.h"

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
