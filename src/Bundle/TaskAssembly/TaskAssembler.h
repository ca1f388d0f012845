#pragma once

#include "Bundle/Build/BundledRecording.h"
#include "Bundle/Build/ContextContract/BundleContextContract.h"
#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Core/Models/Session/AssetRecord.h"
#include "Core/Text/Canonical.h"

#include <set>

/// Puts together the task document of a new work bundle from what was recorded, by fixed rules and without a language
/// model: the same recording always gives the same document. What the recording does not tell becomes a known unknown.
namespace TaskAssembler {

/// `workflow` is what workflowOf() has found.
BundleTaskDocument assemble(const QUuid& bundleID, const BundledRecording& recording,
                            const BundleContextContract& contract,
                            std::vector<BundleTaskDocument::WorkflowStep> workflow,
                            const BundleCaptureCompleteness& captureCompleteness);

/// The steps of the recording, with the pictures that tell what was typed and read there.
std::vector<BundleTaskDocument::WorkflowStep> workflowOf(const BundledRecording& recording,
                                                         const BundleContextContract& contract);

/// The pictures that the steps name, by the ids of their assets: only they tell what was done there.
std::set<QString, Text::Less> namedPictures(const std::vector<BundleTaskDocument::WorkflowStep>& workflow);

/// Leaves only the last of the pictures in a step that show a growing text, as far as it is in the bundle.
void leaveOutContainedPictures(std::vector<BundleTaskDocument::WorkflowStep>& workflow,
                               const std::vector<SessionEvent>& events, const std::vector<AssetRecord>& assets);

/// All that was said in the first half hour, word for word and in the order of time. No recording is longer.
std::vector<BundleTaskDocument::IntentEvidence> quoteNarration(const std::vector<TranscriptSegment>& transcript);

/// The parts of the narration that tell what the user wants, with what was said right before and after them: 20 at
/// most, and none that may have come from the loudspeakers.
std::vector<BundleTaskDocument::IntentEvidence> selectIntentEvidence(const std::vector<TranscriptSegment>& transcript);

/// One step for each stretch of the recording in the same context. `actions` stand in the order of time.
std::vector<BundleTaskDocument::WorkflowStep> makeWorkflow(const std::vector<BundleSemanticAction>& actions,
                                                           const std::vector<ContextSnapshot>& contexts);

}  // namespace TaskAssembler
