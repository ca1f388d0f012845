#include "Core/Models/Bundle/BundleManifest.h"

#include "Core/Json/JsonRecord.h"

void FocusSpeechAssociation::describe(JsonMembers& json) {
    json.member("focusEventID", focusEventID);
    json.member("focusOrdinal", focusOrdinal);
    json.member("transcriptSegmentIDs", transcriptSegmentIDs);
}

void BundleManifest::Format::describe(JsonMembers& json) {
    json.member("identifier", identifier);
    json.member("version", version);
}

void BundleManifest::Counts::describe(JsonMembers& json) {
    json.member("events", events);
    json.member("transcriptSegments", transcriptSegments);
    json.member("assets", assets);
    json.member("contexts", contexts);
    json.member("riskFindings", riskFindings);
    json.member("focusReferences", focusReferences);
    json.member("targetLocators", targetLocators);
    json.member("semanticActions", semanticActions);
    json.member("evidenceGaps", evidenceGaps);
    json.member("taskIntentEvidence", taskIntentEvidence);
    json.member("workflowSteps", workflowSteps);
    json.member("completedExamples", completedExamples);
    json.member("inputVisualAssets", inputVisualAssets);
    json.member("retainedVisualAssets", retainedVisualAssets);
    json.member("representedVisualAssets", representedVisualAssets);
    json.member("unrepresentedVisualAssets", unrepresentedVisualAssets);
}

void BundleManifest::AssociationPolicy::describe(JsonMembers& json) {
    json.member("identifier", identifier);
    json.member("version", version);
    json.member("windowMs", windowMs);
    json.member("behavior", behavior);
    json.member("tieBreak", tieBreak);
}

void BundleManifest::describe(JsonMembers& json) {
    json.member("format", format);
    json.member("bundleID", bundleID);
    json.member("createdAt", createdAt);
    json.member("title", title);
    json.member("session", session);
    json.member("completeness", completeness);
    json.member("failureReasons", failureReasons);
    json.member("counts", counts);
    json.member("sizePolicy", sizePolicy);
    json.member("associationPolicy", associationPolicy);
    json.member("capturePolicy", capturePolicy);
    json.member("taskAssemblyPolicy", taskAssemblyPolicy);
    json.member("captureCompleteness", captureCompleteness);
    json.member("contexts", contexts);
    json.member("riskFindings", riskFindings);
    json.member("associations", associations);
}
