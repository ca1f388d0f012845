#pragma once

#include "Core/Models/Semantic/SemanticTaskCandidate.h"
#include "Core/Text/Regex.h"

#include <optional>

/// How the steps of a draft are told apart where material is taken from an application, worked on by an assistant,
/// reviewed, and put back.
namespace SemanticTaskCompiler {

/// What the patterns look at.
QString stepText(const Candidate::WorkflowStep& step);

const Regex& extractionPattern();
const Regex& analysisPattern();
const Regex& reviewPattern();
const Regex& returnPattern();

/// The first step at or after `start` whose text has the pattern.
std::optional<std::size_t> stepMatching(const Regex& pattern, const std::vector<Candidate::WorkflowStep>& workflow,
                                        std::size_t start = 0);

}  // namespace SemanticTaskCompiler
