#include "Core/Models/Session/SessionCompleteness.h"

#include "Core/Models/Session/SessionEvent.h"

#include <algorithm>

SessionCompleteness completenessOf(const std::vector<QString>& failureReasons,
                                   const std::vector<SessionEvent>& events) {
    const bool hasGap = std::ranges::count(events, SessionEvent::gapType, &SessionEvent::type) > 0;
    return failureReasons.empty() && !hasGap ? SessionCompleteness::complete : SessionCompleteness::partial;
}
