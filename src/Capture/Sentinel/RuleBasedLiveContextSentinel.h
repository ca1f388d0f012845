#pragma once

#include "Capture/Sentinel/CaptureDirective.h"
#include "Capture/Sentinel/SentinelObservation.h"

/// Decides by fixed rules from what an observation says. For any thread.
namespace RuleBasedLiveContextSentinel {

CaptureDirective decide(const SentinelObservation& observation);

/// True when the text points at something without naming it: "put this here".
bool pointsAtSomething(const std::optional<QString>& text);

}  // namespace RuleBasedLiveContextSentinel
