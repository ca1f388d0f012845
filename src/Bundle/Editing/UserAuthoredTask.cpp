#include "Bundle/Editing/UserAuthoredTask.h"

#include "Bundle/TaskAssembly/KnownUnknowns.h"
#include "Bundle/TaskAssembly/SpokenIntent.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

const QString usersStep = u"user-authored-workflow"_s;
const std::set<QString> missingSteps{u"NO_OBSERVED_WORKFLOW"_s, u"no-observed-workflow-actions"_s};

}  // namespace

std::vector<BundleTaskDocument::WorkflowStep> UserAuthoredTask::recordedSteps(const BundleTaskDocument& task) {
    auto steps = task.observedWorkflow();
    std::erase_if(steps, [](const auto& step) { return step.actionKinds == std::vector{usersStep}; });
    return steps;
}

BundleTaskDocument UserAuthoredTask::applied(BundleTaskDocument task) const {
    std::set<QString> told;
    if (instruction) {
        // A silent recording could be handed over without steps. Whoever writes down what it is about still can.
        if (std::ranges::count(task.readiness.reasonCodes, u"NO_FINAL_NARRATION"_s) > 0) {
            told.insert(missingSteps.begin(), missingSteps.end());
        }
        SpokenIntent::tellBesideUsersText(task);
        SpokenIntent::tellOfCorrection(task);
        told.insert({u"NO_FINAL_NARRATION"_s, u"NO_DETERMINISTIC_INTENT_EXCERPT"_s, u"no-final-narration"_s,
                     u"no-high-intent-narration"_s});
        task.objective = *instruction;
        task.userAuthoredInstruction = {.text = *instruction};
        // The criteria and questions of an AI draft belong to the text that the user has replaced.
        if (task.semanticBaseline) {
            tellOpenQuestions(task, {});
            task.acceptanceCriteria = {
                {.id = u"user-authored-acceptance"_s,
                 .requirement = *instruction,
                 .verification = u"Verify the completion requirements in the user-authored task. Superseded AI "
                                 u"criteria are historical baseline only."_s}};
        }
    }
    if (workflow) {
        told.insert(missingSteps.begin(), missingSteps.end());
        // They replace the steps of an accepted draft, which the user has changed, and add to the recorded ones.
        if (task.semanticBaseline) task.workflow.clear();
        task.workflow.push_back({.id = u"user-authored-workflow-001"_s,
                                 .order = qint64(task.workflow.size()) + 1,
                                 .actionKinds = {usersStep},
                                 .replayGuidance = *workflow});
        task.userAuthoredWorkflow = {.text = *workflow};
    }
    if ((instruction || workflow) && !task.semanticBaseline) {
        task.provenance.taskSpecificLanguageSource = u"user-authored text and final transcript segments"_s;
    }
    reconcileReadiness(task, told);
    return task;
}
