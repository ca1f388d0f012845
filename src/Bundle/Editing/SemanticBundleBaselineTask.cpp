#include "Bundle/Editing/SemanticBundleBaselineWriter.h"
#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Bundle/TaskAssembly/Compiler/SemanticTaskCompiler.h"
#include "Bundle/TaskAssembly/KnownUnknowns.h"
#include "Bundle/TaskAssembly/SpokenIntent.h"
#include "Core/Json/JsonRecord.h"

using namespace Qt::StringLiterals;
using namespace SemanticTaskCompiler;

namespace {

using Task = BundleTaskDocument;
using Failure = SemanticBundleBaselineError;

const QString provenance = u"ai-generated-evidence-validated"_s;

/// Throws for a draft that would not be accepted today.
void validate(const Compilation& draft, const Task& task) {
    const Input input =
        draft.candidate.schemaVersion == candidateSchemaV2 ? RecordingTaskOrganizer::makeInput(task) : makeInput(task);
    const Outcome outcome = compile(writeJson(toJson(draft.candidate)), input);
    const auto* accepted = std::get_if<Compilation>(&outcome);
    if (!accepted) throw Failure(Failure::Kind::rejectedCandidate);
    if (!RecordingTaskOrganizer::saysTheSame(draft, *accepted)) throw Failure(Failure::Kind::inconsistentCompilation);
}

Task::SemanticBaseline baselineOf(const Compilation& draft, const Task& task, const QString& sourceArchiveSHA256) {
    Task::SemanticBaseline baseline{.provenance = provenance,
                                    .sourceBundleID = task.bundleID,
                                    .sourceArchiveSHA256 = sourceArchiveSHA256,
                                    .candidate = draft.candidate,
                                    .taskInstructionText = draft.taskInstructionText,
                                    .workflowText = draft.workflowText,
                                    .observedObjective = task.objective,
                                    .observedWorkflow = task.workflow,
                                    .observedAcceptanceCriteria = task.acceptanceCriteria};
    if (const auto& earlier = task.semanticBaseline) {
        baseline.observedObjective = earlier->observedObjective;
        baseline.observedWorkflow = earlier->observedWorkflow;
        baseline.observedAcceptanceCriteria = earlier->observedAcceptanceCriteria;
    }
    const QString observed = u"task.json#semanticBaseline."_s;
    auto& aliases = baseline.evidenceReferenceAliases;
    aliases[u"task.json#objective"_s] = observed + u"observedObjective"_s;
    for (const Task::WorkflowStep& step : baseline.observedWorkflow) {
        aliases[u"task.json#workflow:"_s + step.id] = observed + u"observedWorkflow:"_s + step.id;
    }
    for (const Task::AcceptanceCriterion& criterion : baseline.observedAcceptanceCriteria) {
        aliases[u"task.json#acceptance:"_s + criterion.id] = observed + u"observedAcceptanceCriteria:"_s + criterion.id;
    }
    return baseline;
}

}  // namespace

Task SemanticBundleBaselineWriter::applying(const Compilation& draft, Task task, const QString& sourceArchiveSHA256) {
    validate(draft, task);
    const Candidate& candidate = draft.candidate;
    const Task::SemanticBaseline baseline = baselineOf(draft, task, sourceArchiveSHA256);

    task.objective = candidate.objective.text;
    task.workflow.clear();
    for (const auto& step : candidate.workflow) {
        task.workflow.push_back({.id = step.id,
                                 .order = step.order,
                                 .actionKinds = {provenance},
                                 .sourceActionRefs = step.evidenceRefs,
                                 .targetLocatorRefs = step.targetRefs,
                                 .replayGuidance = step.instruction});
    }
    task.acceptanceCriteria.clear();
    for (const auto& [text, evidenceRefs, targetRefs, confidence] : candidate.completionCriteria) {
        task.acceptanceCriteria.push_back(
            {.id = u"ai-acceptance-%1"_s.arg(task.acceptanceCriteria.size() + 1),
             .requirement = text,
             .verification = u"Evidence: "_s + QStringList(evidenceRefs.begin(), evidenceRefs.end()).join(u", "_s)});
    }
    const auto& observed = baseline.observedAcceptanceCriteria;
    task.acceptanceCriteria.insert(task.acceptanceCriteria.end(), observed.begin(), observed.end());

    if (candidate.schemaVersion == candidateSchemaV2) {
        tellOpenQuestions(task, candidate.unknowns);
        SpokenIntent::tellBesideUsersText(task);  // if nothing else is known of the words, an added note told the task
        reconcileReadiness(
            task, {u"NO_FINAL_NARRATION"_s, u"no-final-narration"_s, u"NO_DETERMINISTIC_INTENT_EXCERPT"_s,
                   u"NO_OBSERVED_WORKFLOW"_s, u"no-high-intent-narration"_s, u"no-observed-workflow-actions"_s});
    }
    task.provenance.taskSpecificLanguageSource = provenance;
    task.provenance.summaryMethod = u"semantic-task-compiler-evidence-validated"_s;
    task.semanticBaseline = baseline;
    task.userAuthoredInstruction.reset();
    task.userAuthoredWorkflow.reset();
    return task;
}
