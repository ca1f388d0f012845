#pragma once

#include "Core/Text/RawValue.h"

enum class AccessibilityReadStatus {
    ok,
    blocked,      ///< programs may not be asked, or this one must not be
    unavailable,  ///< there is nothing to read, or not what was expected
    timeout,      ///< the program did not answer in time
};

template <>
struct RawValues<AccessibilityReadStatus> {
    static constexpr std::array texts{"ok", "blocked", "unavailable", "timeout"};
};
