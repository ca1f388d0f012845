#include "Core/Models/Bundle/BundleTimelineEntry.h"

#include "Core/Json/JsonRecord.h"

void BundleTimelineEntry::describe(JsonMembers& json) {
    event.describe(json, "eventId");
    json.member("associatedTranscriptSegmentIDs", associatedTranscriptSegmentIDs);
}
