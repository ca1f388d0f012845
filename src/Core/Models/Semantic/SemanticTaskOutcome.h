#pragma once

#include "Core/Models/Semantic/SemanticTaskCandidate.h"

#include <variant>

namespace SemanticTaskCompiler {

/// One reason why a model's answer was rejected.
struct Issue {
    enum class Code {
        responseTooLarge,
        invalidJSON,
        unexpectedJSONShape,
        schemaMismatch,
        emptyClaim,
        missingEvidenceReference,
        unknownEvidenceReference,
        duplicateReference,
        unknownTargetReference,
        targetSelectionViolation,
        historicalConstraintViolation,
        confirmationGateViolation,
        languageMismatch,
        semanticCoverageViolation,
        workflowOrderingViolation,
        valueOutOfBounds,
    };

    Code code{};
    QString path;    ///< "$.workflow[2].instruction"; "$" is the whole answer, "$input" the input
    QString detail;  ///< in English

    bool operator==(const Issue&) const = default;
    void describe(JsonMembers& json);
};

/// An accepted draft with the two texts rendered from it.
struct Compilation {
    Candidate candidate;
    QString taskInstructionText;
    QString workflowText;

    bool operator==(const Compilation&) const = default;
};

/// An answer is accepted, or rejected with everything that is wrong with it.
using Outcome = std::variant<Compilation, std::vector<Issue>>;

}  // namespace SemanticTaskCompiler

template <>
struct RawValues<SemanticTaskCompiler::Issue::Code> {
    static constexpr std::array texts{
        "responseTooLarge",
        "invalidJSON",
        "unexpectedJSONShape",
        "schemaMismatch",
        "emptyClaim",
        "missingEvidenceReference",
        "unknownEvidenceReference",
        "duplicateReference",
        "unknownTargetReference",
        "targetSelectionViolation",
        "historicalConstraintViolation",
        "confirmationGateViolation",
        "languageMismatch",
        "semanticCoverageViolation",
        "workflowOrderingViolation",
        "valueOutOfBounds",
    };
};
