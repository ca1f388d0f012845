#pragma once

#include "Core/Models/Semantic/SemanticTaskInput.h"
#include "Core/Models/Semantic/SemanticTaskOutcome.h"

/// What a draft of the first schema is checked for once its envelope is normalised. Every check adds what it finds to
/// the issues; none stops the others.
namespace SemanticTaskCompiler {

using Issues = std::vector<Issue>;

/// All checks, in their fixed order. An empty list accepts the draft. Expects an input that validateInput let pass.
Issues validate(const Candidate& candidate, const Input& input);

struct VisibleText {
    QString path;
    QString text;
};
/// All that a user gets to read of the draft.
std::vector<VisibleText> userVisibleValues(const Candidate& candidate);

/// Every claim names evidence that exists, and only targets that are allowed and selected. (CandidateGrounding.cpp)
void validateText(const QString& text, const QString& path, Issues& issues);
void validateGrounding(const Candidate& candidate, const Input& input, Issues& issues);
void validateTargetSelection(const Candidate::TargetSelection& selection, const Input& input, Issues& issues);

/// What would reach others, cost money or can't be undone waits for the user. (ConfirmationLanguage.cpp)
bool hasGatedActions(const std::vector<QString>& confirmationGates);
void validateConfirmationLanguage(const Candidate& candidate, Issues& issues);

/// The draft stays within what was recorded. (CandidateBoundaries.cpp)
void validateEvidenceRoleContract(const Candidate& candidate, const Input& input, Issues& issues);
void validateApplicationAndGateBoundaries(const Candidate& candidate, const Input& input, Issues& issues);
void validateRecordedTargetReuse(const Candidate& candidate, const Input& input, Issues& issues);

/// The draft tells each relation that the input has a hint for. (HintCoverage.cpp)
void validateSemanticHintCoverage(const Candidate& candidate, const Input& input, Issues& issues);

}  // namespace SemanticTaskCompiler
