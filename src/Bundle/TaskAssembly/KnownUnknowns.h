#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Core/Models/Session/TranscriptSegment.h"

#include <set>

// What a task does not tell, and what the agent shall do about it.

/// Makes known unknowns of what the recording does not show of the task.
void tellWhatIsMissing(BundleTaskDocument& task, const std::vector<BundleEvidenceGap>& gaps);

/// Makes a known unknown of what the task does not quote, or removes it when it quotes everything. Whoever changes the
/// quotes of a task calls this.
void tellOfUnquotedNarration(BundleTaskDocument& task, const std::vector<TranscriptSegment>& transcript);

/// Makes known unknowns of what a language model's draft leaves open, in place of those of an earlier draft.
void tellOpenQuestions(BundleTaskDocument& task, const std::vector<SemanticTaskCompiler::Candidate::Claim>& questions);

/// Takes away what the task no longer fails to tell, known unknowns and reason codes alike, and judges by the rest
/// whether it is ready.
void reconcileReadiness(BundleTaskDocument& task, const std::set<QString>& told = {});
