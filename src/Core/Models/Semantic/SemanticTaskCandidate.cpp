#include "Core/Models/Semantic/SemanticTaskCandidate.h"

#include "Core/Json/JsonRecord.h"

namespace SemanticTaskCompiler {

void Candidate::Claim::describe(JsonMembers& json) {
    json.member("text", text);
    json.member("evidenceRefs", evidenceRefs);
    json.member("targetRefs", targetRefs);
    json.member("confidence", confidence);
}

void Candidate::WorkflowStep::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("order", order);
    json.member("label", label);
    json.member("instruction", instruction);
    json.member("evidenceRefs", evidenceRefs);
    json.member("targetRefs", targetRefs);
    json.member("confidence", confidence);
}

void Candidate::TargetSelection::describe(JsonMembers& json) {
    json.member("mode", mode);
    json.member("targetRefs", targetRefs);
    json.member("evidenceRefs", evidenceRefs);
}

void Candidate::HistoricalExampleExclusion::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("mustNotRepeat", mustNotRepeat);
}

void Candidate::describe(JsonMembers& json) {
    json.member("schemaVersion", schemaVersion);
    json.member("objective", objective);
    json.member("inputs", inputs);
    json.member("workflow", workflow);
    json.member("completionCriteria", completionCriteria);
    json.member("targetSelection", targetSelection);
    json.member("historicalExamplesToExclude", historicalExamplesToExclude);
    json.member("confirmationGates", confirmationGates);
    json.member("unknowns", unknowns);
}

}  // namespace SemanticTaskCompiler
