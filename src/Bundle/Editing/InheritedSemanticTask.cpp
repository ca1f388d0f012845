#include "Bundle/Editing/InheritedSemanticTask.h"

#include "Bundle/Build/ContextContract/VisibleStates.h"
#include "Bundle/Editing/SemanticBundleBaselineWriter.h"
#include "Bundle/Editing/VantleBundleRevisionError.h"
#include "Bundle/Request/BundleTaskLegacyRequestContracts.h"
#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Bundle/TaskAssembly/Compiler/SemanticTaskCompiler.h"
#include "Bundle/TaskAssembly/KnownUnknowns.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Models/Session/SemanticAction.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace SemanticTaskCompiler;

namespace {

using Task = BundleTaskDocument;
using Names = std::set<QString, Text::Less>;

void require(bool isThere) {
    if (!isThere) throw VantleBundleRevisionError::semanticEvidenceChanged();
}

Names citedReferences(const Candidate& draft) {
    Names cited;
    const auto add = [&](const std::vector<QString>& refs) { cited.insert(refs.begin(), refs.end()); };
    add(draft.objective.evidenceRefs);
    add(draft.targetSelection.evidenceRefs);
    for (const auto* claims : {&draft.inputs, &draft.completionCriteria, &draft.unknowns}) {
        for (const Candidate::Claim& claim : *claims) add(claim.evidenceRefs);
    }
    for (const Candidate::WorkflowStep& step : draft.workflow) add(step.evidenceRefs);
    return cited;
}

/// Whether only its pictures tell what an event is about: the text that was read from one, and what a marker points at
/// that has no name. Others say it in words, which stay when their pictures go.
bool isToldByPictures(const SessionEvent& event) {
    const bool isMarker = event.type.startsWith(u"focus.");
    return event.type == VisibleStates::eventType ||
           (isMarker && !valueIn(event.payload, SemanticAction::elementName).string());
}

/// The ids with those of all assets that they were made from or that stand for them.
Names withSources(Names ids, const std::vector<AssetRecord>& assets) {
    std::size_t count = 0;
    while (count != ids.size()) {
        count = ids.size();
        for (const AssetRecord& asset : assets) {
            if (!ids.contains(asset.id)) continue;
            ids.insert(asset.derivedFrom.begin(), asset.derivedFrom.end());
            if (asset.representativeAssetID) ids.insert(*asset.representativeAssetID);
        }
    }
    return ids;
}

/// The screenshots on which the draft rests, by way of the steps and actions that it cites.
Names evidenceAssets(const Task::SemanticBaseline& baseline, const VantleBundleInspection& source) {
    const QString prefix = u"context.json#action:"_s;
    Names cited = citedReferences(baseline.candidate);
    for (const Task::WorkflowStep& step : baseline.observedWorkflow) {
        if (!cited.contains(u"task.json#workflow:"_s + step.id)) continue;
        for (const QString& action : step.sourceActionRefs) cited.insert(prefix + action);
    }
    Names assets;
    for (const auto& [event, segments] : source.timeline) {
        if (isToldByPictures(event) && cited.contains(prefix + SemanticAction::idOf(event))) {
            assets.insert(event.assetRefs.begin(), event.assetRefs.end());
        }
    }
    return withSources(std::move(assets), source.assetRecords);
}

/// When the pictures were taken that the user removes although the draft rests on them.
std::vector<qint64> removedEvidence(const VantleBundleDraft& draft, const Names& evidence) {
    std::set<qint64> times;
    for (const AssetRecord& picture : draft.source().assetRecords) {
        if (draft.deletedScreenshotAssetIDs().contains(picture.id) && evidence.contains(picture.id)) {
            times.insert(picture.capturedAtMs.value_or(0));
        }
    }
    return {times.begin(), times.end()};
}

bool isStillSaid(const Task::IntentEvidence& entry, const std::vector<TranscriptSegment>& transcript) {
    return std::ranges::any_of(transcript, [&](const TranscriptSegment& segment) {
        return segment.id == entry.segmentID && segment.isFinal && segment.text == entry.text &&
               segment.startMs == entry.startMs && segment.endMs == entry.endMs &&
               segment.localeIdentifier == entry.localeIdentifier;
    });
}

/// A draft from the time of an earlier contract takes on the present form, if it says the same in it.
Compilation renewed(const Compilation& draft, const Task& task) {
    const Outcome outcome = compile(writeJson(toJson(draft.candidate)), RecordingTaskOrganizer::makeInput(task));
    const auto* accepted = std::get_if<Compilation>(&outcome);
    require(accepted);
    const Compilation present{accepted->candidate, draft.taskInstructionText, draft.workflowText};
    require(RecordingTaskOrganizer::saysTheSame(present, *accepted));
    return present;
}

}  // namespace

std::optional<Task> inheritedSemanticTask(const VantleBundleDraft& draft, Task rebuilt) {
    const VantleBundleInspection& source = draft.source();
    if (!source.taskDocument || !source.taskDocument->semanticBaseline) return std::nullopt;
    const bool hasUsersTask = draft.userTaskInstruction() || draft.sourceUserTaskInstruction();
    const bool hasUsersSteps = draft.userWorkflow() || draft.sourceUserWorkflow();
    if (hasUsersTask && hasUsersSteps) return std::nullopt;
    const Task& old = *source.taskDocument;
    const Task::SemanticBaseline& baseline = *old.semanticBaseline;
    const std::vector<qint64> removedPictures = removedEvidence(draft, evidenceAssets(baseline, source));
    if (!removedPictures.empty()) throw VantleBundleRevisionError::semanticEvidenceChanged(removedPictures);
    require(std::ranges::all_of(old.intentEvidence,
                                [&](const auto& entry) { return isStillSaid(entry, source.transcript); }));
    rebuilt.intentEvidence = old.intentEvidence;
    tellOfUnquotedNarration(rebuilt, source.transcript);
    rebuilt.recordingContextEvidence = old.recordingContextEvidence;

    Compilation inherited{baseline.candidate, baseline.taskInstructionText, baseline.workflowText};
    if (baseline.candidate.schemaVersion == candidateSchemaV2 &&
        BundleTaskLegacyRequestV2Contract::matches(old, draft.sourceTaskAuthority())) {
        inherited = renewed(inherited, rebuilt);
    }
    try {
        rebuilt = SemanticBundleBaselineWriter::applying(inherited, std::move(rebuilt), source.archiveSHA256());
    } catch (const Error&) {
        throw VantleBundleRevisionError::semanticEvidenceChanged();
    }
    if (auto& applied = rebuilt.semanticBaseline) applied->sourceBundleID = source.manifest.bundleID;
    return rebuilt;
}
