#include "Bundle/TaskAssembly/Compiler/RecordingSummary.h"

#include "Core/Json/JsonRecord.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using SemanticTaskCompiler::Candidate;
using SemanticTaskCompiler::Input;

namespace {

constexpr double confidence = 0.5;  // the model is not asked how sure it is

}  // namespace

void RecordingSummary::Claim::describe(JsonMembers& json) {
    json.member("text", text);
    json.member("evidenceRefs", evidenceRefs);
}

void RecordingSummary::Step::describe(JsonMembers& json) {
    json.member("label", label);
    json.member("instruction", instruction);
    json.member("evidenceRefs", evidenceRefs);
}

void RecordingSummary::describe(JsonMembers& json) {
    json.member("schemaVersion", schemaVersion);
    json.member("objective", objective);
    json.member("inputs", inputs);
    json.member("workflow", workflow);
    json.member("completionCriteria", completionCriteria);
    json.member("unknowns", unknowns);
}

std::vector<QString*> RecordingSummary::texts() {
    std::vector<QString*> all{&objective.text};
    for (auto* list : {&inputs, &completionCriteria, &unknowns}) {
        for (Claim& claim : *list) all.push_back(&claim.text);
    }
    for (Step& step : workflow) {
        all.push_back(&step.label);
        all.push_back(&step.instruction);
    }
    return all;
}

std::vector<std::vector<QString>*> RecordingSummary::citations() {
    std::vector<std::vector<QString>*> all{&objective.evidenceRefs};
    for (auto* list : {&inputs, &completionCriteria, &unknowns}) {
        for (Claim& claim : *list) all.push_back(&claim.evidenceRefs);
    }
    for (Step& step : workflow) all.push_back(&step.evidenceRefs);
    return all;
}

RecordingSummary RecordingSummary::of(const Candidate& draft) {
    const auto claimsOf = [](const std::vector<Candidate::Claim>& claims) {
        std::vector<Claim> list;
        std::ranges::transform(claims, std::back_inserter(list),
                               [](const Candidate::Claim& claim) { return Claim{claim.text, claim.evidenceRefs}; });
        return list;
    };
    RecordingSummary summary{.schemaVersion = currentSchema,
                             .objective = {draft.objective.text, draft.objective.evidenceRefs},
                             .inputs = claimsOf(draft.inputs),
                             .completionCriteria = claimsOf(draft.completionCriteria),
                             .unknowns = claimsOf(draft.unknowns)};
    for (const auto& step : draft.workflow) {
        summary.workflow.push_back({step.label, step.instruction, step.evidenceRefs});
    }
    return summary;
}

Candidate RecordingSummary::draft(const Input& input) const {
    using Mode = Candidate::TargetSelectionMode;
    const auto claimOf = [](const Claim& claim) {
        return Candidate::Claim{.text = claim.text, .evidenceRefs = claim.evidenceRefs, .confidence = confidence};
    };
    const auto claimsOf = [&](const std::vector<Claim>& claims) {
        std::vector<Candidate::Claim> list;
        std::ranges::transform(claims, std::back_inserter(list), claimOf);
        return list;
    };
    Candidate draft{.schemaVersion = SemanticTaskCompiler::candidateSchemaV2,
                    .objective = claimOf(objective),
                    .inputs = claimsOf(inputs),
                    .completionCriteria = claimsOf(completionCriteria),
                    .targetSelection = {.mode = input.requiresNewInstance ? Mode::runtimeSelectedNewInstance
                                                                          : Mode::taskDefinedScope,
                                        .evidenceRefs = objective.evidenceRefs},
                    .confirmationGates = input.requiredConfirmationGates,
                    .unknowns = claimsOf(unknowns)};
    for (const Step& step : workflow) {
        const auto order = static_cast<qint64>(draft.workflow.size()) + 1;
        draft.workflow.push_back({.id = u"step-%1"_s.arg(order),
                                  .order = order,
                                  .label = step.label,
                                  .instruction = step.instruction,
                                  .evidenceRefs = step.evidenceRefs,
                                  .confidence = confidence});
    }
    for (const auto& example : input.historicalExamples) {
        draft.historicalExamplesToExclude.push_back({example.id, example.mustNotRepeat});
    }
    return draft;
}
