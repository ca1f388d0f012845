#pragma once

#include "Core/Text/RawValue.h"

#include <variant>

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

class JsonMembers;

/// Why a program could not be read.
struct AccessibilityReadFailure {
    AccessibilityReadStatus status = AccessibilityReadStatus::unavailable;
    QString reason;                     ///< lower-case words with hyphens, for programs
    std::optional<qint32> axErrorCode;  ///< the kind of failure, as stored documents number them

    static AccessibilityReadFailure deadlineExceeded();

    bool operator==(const AccessibilityReadFailure&) const = default;
    void describe(JsonMembers& json);
};

/// What a read gave: its value, or why there is none. Reads never throw.
template <typename Value>
using AccessibilityReadResult = std::variant<Value, AccessibilityReadFailure>;
