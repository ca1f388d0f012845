#pragma once

#include "Core/Text/RawValue.h"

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
