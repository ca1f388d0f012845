#pragma once

#include "Core/Text/RawValue.h"

#include <vector>

struct SessionEvent;

/// How much of a finished recording is there.
enum class SessionCompleteness {
    complete,
    partial,  ///< something failed or is missing, and the reasons are recorded
    invalid,  ///< nothing usable was recorded
};

template <>
struct RawValues<SessionCompleteness> {
    static constexpr std::array texts{"complete", "partial", "invalid"};
};

/// How complete a recording is that has ended, by what went wrong and by the gaps among its events.
SessionCompleteness completenessOf(const std::vector<QString>& failureReasons, const std::vector<SessionEvent>& events);
