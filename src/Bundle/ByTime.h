#pragma once

#include "Core/Models/Session/ContextSnapshot.h"
#include "Core/Models/Session/SessionEvent.h"
#include "Core/Models/Session/TranscriptSegment.h"

/// Sorts evidence by the time at which it was observed. The identity decides last, so that a recording gives the same
/// documents in every build.
struct ByTime {
    bool operator()(const SessionEvent& a, const SessionEvent& b) const;
    bool operator()(const TranscriptSegment& a, const TranscriptSegment& b) const;
    bool operator()(const ContextSnapshot& a, const ContextSnapshot& b) const;
};
