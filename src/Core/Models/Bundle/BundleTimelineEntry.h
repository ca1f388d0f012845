#pragma once

#include "Core/Models/Session/SessionEvent.h"

/// One row of timeline.jsonl: an event and the narration linked to it.
struct BundleTimelineEntry {
    SessionEvent event;  ///< its members stand in the row itself, the identity as "eventId"
    std::vector<QUuid> associatedTranscriptSegmentIDs;

    bool operator==(const BundleTimelineEntry&) const = default;
    void describe(JsonMembers& json);
};
