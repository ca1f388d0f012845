#include "Bundle/Editing/UserAuthoredTask.h"

#include <algorithm>

using namespace Qt::StringLiterals;

void tellOpenQuestions(BundleTaskDocument& task, const std::vector<SemanticTaskCompiler::Candidate::Claim>& questions) {
    const QString prefix = u"ai-unknown-"_s;
    std::erase_if(task.knownUnknowns, [&](const auto& unknown) { return unknown.id.startsWith(prefix); });
    int number = 0;
    for (const auto& question : questions) {
        const QStringList evidence(question.evidenceRefs.begin(), question.evidenceRefs.end());
        task.knownUnknowns.push_back(
            {.id = prefix + QString::number(++number),
             .detail = question.text,
             .handling = u"Look at the evidence and the current state first; ask the user if the work still depends on "
                         u"it. Evidence: "_s +
                         evidence.join(u", "_s),
             .evidenceRefs = question.evidenceRefs});
    }
}

void reconcileReadiness(BundleTaskDocument& task, const std::set<QString>& told) {
    std::erase_if(task.knownUnknowns, [&](const auto& unknown) { return told.contains(unknown.id); });
    std::erase_if(task.readiness.reasonCodes, [&](const QString& code) { return told.contains(code); });
    const bool isBlocked = std::ranges::any_of(task.knownUnknowns, &BundleTaskDocument::KnownUnknown::blocking);
    const bool isReady = task.readiness.reasonCodes.empty() && !isBlocked;
    task.readiness.status = isReady ? u"ready-to-attempt-task"_s : u"evidence-limited"_s;
}

BundleTaskDocument UserAuthoredTask::applied(BundleTaskDocument task) const {
    std::set<QString> told;
    if (instruction) {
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
        told.insert({u"NO_OBSERVED_WORKFLOW"_s, u"no-observed-workflow-actions"_s});
        task.workflow = {{.id = u"user-authored-workflow-001"_s,
                          .order = 1,
                          .actionKinds = {u"user-authored-workflow"_s},
                          .replayGuidance = *workflow}};
        task.userAuthoredWorkflow = {.text = *workflow};
    }
    reconcileReadiness(task, told);
    return task;
}
