#pragma once

#include "Core/Text/RawValue.h"

#include <QUuid>

#include <vector>

/// How current a picture of the screen is.
enum class ScreenObservationFreshness {
    fresh,
    staleFallback,  ///< no new picture could be taken; an earlier one stands in
    unavailable,
};

template <>
struct RawValues<ScreenObservationFreshness> {
    static constexpr std::array texts{"fresh", "stale-fallback", "unavailable"};
};

/// What came of looking at the screen once.
struct ScreenObservationResult {
    std::optional<QUuid> eventID;
    std::vector<QString> assetRefs;  ///< produced or used again
    ScreenObservationFreshness freshness{};
    std::optional<QString> errorMessage;  ///< why it is not fresh

    bool operator==(const ScreenObservationResult&) const = default;
};
