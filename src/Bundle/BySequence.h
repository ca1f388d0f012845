#pragma once

#include "Core/Models/Session/SessionEvent.h"

/// Sorts events by the order in which they were recorded, which is not always that of time (see ByTime).
struct BySequence {
    bool operator()(const SessionEvent& a, const SessionEvent& b) const;
};
