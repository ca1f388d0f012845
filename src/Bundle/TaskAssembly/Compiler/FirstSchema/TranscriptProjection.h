#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

namespace SemanticTaskCompiler {

/// The narration as far as it says something about the task, and counts of what was left out.
struct TranscriptProjection {
    struct Clause {
        QString ref;
        QString text;
    };

    std::vector<Input::Evidence> evidence;
    std::vector<Clause> clauses;
    bool prefersSimplifiedChinese = false;
};

/// Puts a placeholder in the place of each of the names.
TranscriptProjection projectTranscriptEvidence(const std::vector<BundleTaskDocument::IntentEvidence>& narration,
                                               const std::vector<QString>& historicalTargetTokens);

/// The names that the narration gives to recorded targets.
std::vector<QString> transcriptHistoricalTargetTokens(const std::vector<BundleTaskDocument::IntentEvidence>& narration);

}  // namespace SemanticTaskCompiler
