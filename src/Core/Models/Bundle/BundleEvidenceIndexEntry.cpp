#include "Core/Models/Bundle/BundleEvidenceIndexEntry.h"

#include "Core/Json/JsonRecord.h"

void BundleEvidenceIndexEntry::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("kind", kind);
    json.member("offsetMs", offsetMs);
    json.member("sourceFile", sourceFile);
    json.member("sourceRecordID", sourceRecordID);
    json.member("eventType", eventType);
    json.member("contextRef", contextRef);
    json.member("assetRefs", assetRefs);
    json.member("transcriptSegmentRefs", transcriptSegmentRefs);
    json.member("targetLocatorRefs", targetLocatorRefs);
    json.member("semanticActionRefs", semanticActionRefs);
    json.member("affectedEventRefs", affectedEventRefs);
    json.member("status", status);
}
