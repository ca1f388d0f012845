#include "Core/Models/Bundle/BundleContextDocument.h"

#include "Core/Json/JsonRecord.h"

void BundleEvidenceGap::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("category", category);
    json.member("reason", reason);
    json.member("detail", detail);
    json.member("channel", channel);
    json.member("startMs", startMs);
    json.member("endMs", endMs);
    json.member("affectedEventRefs", affectedEventRefs);
    json.member("sourceEventID", sourceEventID);
}

void BundleCaptureCompleteness::describe(JsonMembers& json) {
    json.member("status", status);
    json.member("evidenceGaps", evidenceGaps);
}

void BundleTargetLocator::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("kind", kind);
    json.member("value", value);
    json.member("displayName", displayName);
    json.member("observedAtMs", observedAtMs);
    json.member("sourceEventID", sourceEventID);
    json.member("contextRef", contextRef);
    json.member("provenance", provenance);
    json.member("attributes", attributes);
}

void BundleSemanticAction::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("kind", kind);
    json.member("occurredAtMs", occurredAtMs);
    json.member("sourceEventID", sourceEventID);
    json.member("contextRef", contextRef);
    json.member("targetLocatorRefs", targetLocatorRefs);
    json.member("inputAssetRefs", inputAssetRefs);
    json.member("outputAssetRefs", outputAssetRefs);
    json.member("evidenceAssetRefs", evidenceAssetRefs);
    json.member("attributes", attributes);
}

void BundleContextDocument::Format::describe(JsonMembers& json) {
    json.member("identifier", identifier);
    json.member("version", version);
}

void BundleContextDocument::describe(JsonMembers& json) {
    json.member("format", format);
    json.member("session", session);
    json.member("captureCompleteness", captureCompleteness);
    json.member("targetLocators", targetLocators);
    json.member("semanticActions", semanticActions);
    json.member("observedContexts", observedContexts);
}
