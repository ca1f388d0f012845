#pragma once

#include "Capture/Accessibility/AccessibilityReadStatus.h"

#include <variant>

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
