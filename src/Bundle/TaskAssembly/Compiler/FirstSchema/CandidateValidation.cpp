#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateValidation.h"

#include "Bundle/TaskAssembly/Compiler/FirstSchema/OutputLanguage.h"

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Code = Issue::Code;

void validateEnvelope(const Candidate& candidate, const Input& input, Issues& issues) {
    if (candidate.confirmationGates != input.requiredConfirmationGates) {
        issues.push_back({Code::confirmationGateViolation, u"$.confirmationGates"_s,
                          u"Confirmation gates must be copied exactly and in source order."_s});
    }
    std::vector<Candidate::HistoricalExampleExclusion> expected;
    expected.reserve(input.historicalExamples.size());
    for (const auto& example : input.historicalExamples) expected.push_back({example.id, example.mustNotRepeat});
    if (candidate.historicalExamplesToExclude != expected) {
        issues.push_back(
            {Code::historicalConstraintViolation, u"$.historicalExamplesToExclude"_s,
             u"Every historical example and mustNotRepeat value must be copied exactly and in source order."_s});
    }
}

}  // namespace

Issues validate(const Candidate& candidate, const Input& input) {
    if (candidate.schemaVersion != candidateSchemaV1) {
        return {{Code::schemaMismatch, u"$.schemaVersion"_s, u"Expected semantic-task-candidate.v1."_s}};
    }
    Issues issues;
    validateGrounding(candidate, input, issues);
    if (hasGatedActions(input.requiredConfirmationGates)) validateConfirmationLanguage(candidate, issues);
    validateTargetSelection(candidate.targetSelection, input, issues);
    validateEnvelope(candidate, input, issues);
    validateEvidenceRoleContract(candidate, input, issues);
    validateSemanticHintCoverage(candidate, input, issues);
    validateApplicationAndGateBoundaries(candidate, input, issues);
    if (input.requiresNewInstance) validateRecordedTargetReuse(candidate, input, issues);
    if (primaryOutputLanguage(input) == OutputLanguage::simplifiedChinese) {
        validateSimplifiedChineseProjection(candidate, issues);
    }
    return issues;
}

std::vector<VisibleText> userVisibleValues(const Candidate& candidate) {
    std::vector<VisibleText> values{{u"$.objective.text"_s, candidate.objective.text}};
    const auto addClaims = [&](const QString& name, const std::vector<Candidate::Claim>& claims) {
        for (std::size_t i = 0; i < claims.size(); ++i) {
            values.push_back({u"$.%1[%2].text"_s.arg(name).arg(i), claims[i].text});
        }
    };
    addClaims(u"inputs"_s, candidate.inputs);
    for (std::size_t i = 0; i < candidate.workflow.size(); ++i) {
        const QString path = u"$.workflow[%1]"_s.arg(i);
        values.push_back({path + u".label"_s, candidate.workflow[i].label});
        values.push_back({path + u".instruction"_s, candidate.workflow[i].instruction});
    }
    addClaims(u"completionCriteria"_s, candidate.completionCriteria);
    addClaims(u"unknowns"_s, candidate.unknowns);
    return values;
}

}  // namespace SemanticTaskCompiler
