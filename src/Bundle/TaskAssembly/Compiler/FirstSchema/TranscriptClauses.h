#pragma once

#include "Core/Text/RawValue.h"

#include <QStringList>

/// Narration mixes instructions with talk about the recording, ideas for products and half sentences. These functions
/// cut it into clauses and tell which of them can serve a task again.
namespace SemanticTaskCompiler {

enum class ClauseDisposition {
    reusable,
    captureNarration,
    productBrainstorm,
    conversationalAside,
    incompleteFragment,
};

/// Long texts are also cut at commas.
QStringList splitTranscriptClauses(const QString& text);

/// Without "OK, then" and other openings that say nothing.
QString sanitizeProjectedClause(const QString& clause);

ClauseDisposition clauseDisposition(const QString& clause);

}  // namespace SemanticTaskCompiler

template <>
struct RawValues<SemanticTaskCompiler::ClauseDisposition> {
    static constexpr std::array texts{"reusable", "capture-narration", "unrequested-product-brainstorm",
                                      "conversational-aside", "incomplete-fragment"};
};
