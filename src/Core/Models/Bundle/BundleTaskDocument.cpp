#include "Core/Models/Bundle/BundleTaskDocument.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Text/Canonical.h"

namespace {

/// The document's JSON with all its texts in one Unicode composition.
QJsonValue composedJson(const BundleTaskDocument& document) {
    return parseJson(Text::canonical(QString::fromUtf8(writeJson(toJson(document)))).toUtf8());
}

}  // namespace

const std::vector<BundleTaskDocument::WorkflowStep>& BundleTaskDocument::observedWorkflow() const {
    return semanticBaseline ? semanticBaseline->observedWorkflow : workflow;
}

bool BundleTaskDocument::operator==(const BundleTaskDocument& other) const {
    return composedJson(*this) == composedJson(other);
}

void BundleTaskDocument::Format::describe(JsonMembers& json) {
    json.member("identifier", identifier);
    json.member("version", version);
}

void BundleTaskDocument::Authority::describe(JsonMembers& json) {
    json.member("instructionFile", instructionFile);
    json.member("machineReadableRole", machineReadableRole);
    json.member("untrustedMaterial", untrustedMaterial);
    json.member("conflictRule", conflictRule);
}

void BundleTaskDocument::DispatchContract::describe(JsonMembers& json) {
    json.member("trigger", trigger);
    json.member("externalPromptRequired", externalPromptRequired);
    json.member("clipboardPayload", clipboardPayload);
    json.member("maximumAutomaticPasteEvents", maximumAutomaticPasteEvents);
    json.member("automaticSendAllowed", automaticSendAllowed);
    json.member("receiverStartBehavior", receiverStartBehavior);
    json.member("confirmationGates", confirmationGates);
    json.member("requestTemplateID", requestTemplateID);
    json.member("archiveReference", archiveReference);
}

void BundleTaskDocument::IntentEvidence::describe(JsonMembers& json) {
    json.member("segmentID", segmentID);
    json.member("startMs", startMs);
    json.member("endMs", endMs);
    json.member("text", text);
    json.member("localeIdentifier", localeIdentifier);
    json.member("provenance", provenance);
    json.member("selectionReasons", selectionReasons);
    json.member("mayBeFromLoudspeakers", mayBeFromLoudspeakers);
    json.member("mayBeMisheard", mayBeMisheard);
}

void BundleTaskDocument::Marker::describe(JsonMembers& json) {
    json.member("number", number);
    json.member("markedAtMs", markedAtMs);
    json.member("elementRole", elementRole);
    json.member("elementName", elementName);
    json.member("windowTitle", windowTitle);
    json.member("picturePath", picturePath);
}

void BundleTaskDocument::Addition::describe(JsonMembers& json) {
    json.member("relativePath", relativePath);
    json.member("mimeType", mimeType);
    json.member("originalFileName", originalFileName);
    json.member("durationMs", durationMs);
    json.member("transcript", transcript);
    json.member("mayBeFromLoudspeakers", mayBeFromLoudspeakers);
}

void RecordedOutcome::describe(JsonMembers& json) {
    json.member("endedAtMs", endedAtMs);
    json.member("picturePaths", picturePaths);
    json.member("savedFiles", savedFiles);
    json.member("isCutOff", isCutOff);
}

void BundleTaskDocument::RuntimeApplication::describe(JsonMembers& json) {
    json.member("bundleIdentifier", bundleIdentifier);
    json.member("applicationName", applicationName);
    json.member("contextRefs", contextRefs);
}

void BundleTaskDocument::RuntimeScope::describe(JsonMembers& json) {
    json.member("executionEnvironment", executionEnvironment);
    json.member("applications", applications);
    json.member("strongTargetLocators", strongTargetLocators);
    json.member("observedCandidates", observedCandidates);
    json.member("sourceContextRefs", sourceContextRefs);
}

void BundleTaskDocument::WorkflowStep::VisibleStateEvidence::describe(JsonMembers& json) {
    json.member("sourceEventRef", sourceEventRef);
    json.member("sourceAssetRef", sourceAssetRef);
    json.member("observedAtMs", observedAtMs);
    json.member("ocrStatus", ocrStatus);
    json.member("observedText", observedText);
    json.member("confidenceFloor", confidenceFloor);
}

void BundleTaskDocument::WorkflowStep::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("order", order);
    json.member("startMs", startMs);
    json.member("endMs", endMs);
    json.member("contextRef", contextRef);
    json.member("observedApplicationName", observedApplicationName);
    json.member("observedWindowTitle", observedWindowTitle);
    json.member("actionKinds", actionKinds);
    json.member("sourceActionRefs", sourceActionRefs);
    json.member("targetLocatorRefs", targetLocatorRefs);
    json.member("evidenceAssetRefs", evidenceAssetRefs);
    json.member("observedActionCount", observedActionCount);
    json.member("replayGuidance", replayGuidance);
    json.member("visibleStateEvidence", visibleStateEvidence);
    json.member("actions", actions);
    json.member("actionDetails", actionDetails);
    json.member("tellingPictureRefs", tellingPictureRefs);
}

void BundleTaskDocument::CompletedExample::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("kind", kind);
    json.member("startMs", startMs);
    json.member("endMs", endMs);
    json.member("evidenceStatus", evidenceStatus);
    json.member("sourceActionRefs", sourceActionRefs);
    json.member("possibleSideEffectActionRefs", possibleSideEffectActionRefs);
    json.member("mustNotRepeat", mustNotRepeat);
}

void BundleTaskDocument::NextAction::describe(JsonMembers& json) {
    json.member("kind", kind);
    json.member("instruction", instruction);
    json.member("instanceSelectionPolicy", instanceSelectionPolicy);
    json.member("completedExampleRefsToExclude", completedExampleRefsToExclude);
    json.member("clarificationPolicy", clarificationPolicy);
}

void BundleTaskDocument::AcceptanceCriterion::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("requirement", requirement);
    json.member("verification", verification);
}

void BundleTaskDocument::KnownUnknown::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("detail", detail);
    json.member("blocking", blocking);
    json.member("handling", handling);
    json.member("evidenceRefs", evidenceRefs);
}

void BundleTaskDocument::Readiness::describe(JsonMembers& json) {
    json.member("status", status);
    json.member("reasonCodes", reasonCodes);
}

void BundleTaskDocument::Provenance::describe(JsonMembers& json) {
    json.member("assemblerIdentifier", assemblerIdentifier);
    json.member("assemblerVersion", assemblerVersion);
    json.member("taskSpecificLanguageSource", taskSpecificLanguageSource);
    json.member("summaryMethod", summaryMethod);
    json.member("rawTranscriptFile", rawTranscriptFile);
}

void BundleTaskDocument::SemanticBaseline::describe(JsonMembers& json) {
    json.member("provenance", provenance);
    json.member("sourceBundleID", sourceBundleID);
    json.member("sourceArchiveSHA256", sourceArchiveSHA256);
    json.member("candidate", candidate);
    json.member("taskInstructionText", taskInstructionText);
    json.member("workflowText", workflowText);
    json.member("observedObjective", observedObjective);
    json.member("observedWorkflow", observedWorkflow);
    json.member("observedAcceptanceCriteria", observedAcceptanceCriteria);
    json.member("evidenceReferenceAliases", evidenceReferenceAliases);
}

void UserAuthoredText::describe(JsonMembers& json) {
    json.member("text", text);
    json.member("provenance", provenance);
}

void BundleTaskDocument::describe(JsonMembers& json) {
    json.member("format", format);
    json.member("bundleID", bundleID);
    json.member("sessionID", sessionID);
    json.member("title", title);
    json.member("mode", mode);
    json.member("objective", objective);
    json.member("authority", authority);
    json.member("dispatch", dispatch);
    json.member("intentEvidence", intentEvidence);
    json.member("runtimeScope", runtimeScope);
    json.member("workflow", workflow);
    json.member("completedExamples", completedExamples);
    json.member("nextAction", nextAction);
    json.member("acceptanceCriteria", acceptanceCriteria);
    json.member("knownUnknowns", knownUnknowns);
    json.member("readiness", readiness);
    json.member("provenance", provenance);
    json.member("semanticBaseline", semanticBaseline);
    json.member("recordingContextEvidence", recordingContextEvidence);
    json.member("markers", markers);
    json.member("additions", additions);
    json.member("outcome", outcome);
    json.member("userAuthoredInstruction", userAuthoredInstruction);
    json.member("userAuthoredWorkflow", userAuthoredWorkflow);
}
