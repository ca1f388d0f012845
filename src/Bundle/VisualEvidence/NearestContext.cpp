#include "Bundle/VisualEvidence/NearestContext.h"

#include "Core/Saturating.h"

#include <algorithm>

std::optional<QString> nearestContextRef(qint64 offsetMs, const std::vector<ContextSnapshot>& contexts) {
    const auto nearest = std::ranges::min_element(
        contexts, {}, [&](const ContextSnapshot& context) { return saturatingDistance(context.offsetMs, offsetMs); });
    return nearest == contexts.end() ? std::nullopt : std::optional(nearest->id);
}
