#include "Bundle/TaskAssembly/TaskMarkdown.h"

#include "Bundle/Editing/UserAuthoredTask.h"
#include "Bundle/Editing/VantleBundleUserAuthoredText.h"
#include "Bundle/TaskAssembly/AdditionsMarkdown.h"
#include "Bundle/TaskAssembly/Markdown.h"
#include "Bundle/TaskAssembly/NarrationMarkdown.h"
#include "Core/Text/WhiteSpace.h"

#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Task = BundleTaskDocument;

QString yesOrNo(bool value) { return value ? u"true"_s : u"false"_s; }

/// The sections of one document. Each begins with the blank line before its heading and ends with a line end.
class Sections : TaskTexts {
  public:
    explicit Sections(bool isPresent) : TaskTexts(isPresent) {}

    QString title(const QString& text) const {
        return isPresent_ ? Markdown::title(text) : Text::singleLine(text).replace(u"#"_s, uR"(\#)"_s);
    }

    QString readiness(const Task::Readiness& readiness) const {
        QString text = u"\nReadiness: "_s + code(readiness.status) + u'\n';
        if (!readiness.reasonCodes.empty()) text += u"Reason codes: "_s + code(readiness.reasonCodes) + u'\n';
        return text;
    }

    QString userTask(const QString& instruction) const {
        return userTaskIntroduction + VantleBundleUserAuthoredText::markedTaskMarkdown(instruction);
    }

    QString draftedTask(const Task::SemanticBaseline& draft) const {
        return uR"(
## AI-organized task — evidence validated

Provenance: %1. This wording was generated from the recorded evidence, not typed by the user. The authority, historical-example exclusions, unknowns, and confirmation gates in this file remain mandatory.

%2
)"_s.arg(code(draft.provenance), paragraph(draft.taskInstructionText));
    }

    QString draftedWorkflow(const Task::SemanticBaseline& draft) const {
        return draftedWorkflowMarkdown(isPresent_ ? stepsMarkdown(draft) : draft.workflowText);
    }

    /// The terms speak of completed actions that must not be repeated: not of this month's work.
    QString recurrence() const {
        if (!isPresent_) return {};
        return uR"(
## What to work on now

The recording shows one run of the work. Its rules hold again; its data (files, month, names, amounts) are examples.

- If the user asks you to go on with it, work in the same files, from where it stopped.
- If it recurs, as most work does, handle all entries that have no result yet. Where the current request names none, look for them where the recording found its own. Name new files by the same pattern, and go on in files that are kept from one time to the next.
- Saving entries as the recording shows it, such as with the button of a form, is part of the work and no confirmation gate. Paying, signing in, sending, publishing, and what can't be corrected afterwards stay behind theirs.
- A case that the recording does not show follows the nearest rule. Handle it in a way that can be undone, and report it.
- Only the effects of the demonstration itself must not be repeated: entries that it made, files that it created, messages that it sent.
)"_s;
    }

    QString runtimeScope(const Task::RuntimeScope& scope, const QString& locatorsIntroduction) const {
        QString text = u"\n## Runtime scope\n"_s;
        for (const Task::RuntimeApplication& application : scope.applications) {
            text += u"\n- "_s +
                    (application.applicationName ? name(*application.applicationName) : u"Unknown application"_s);
            if (application.bundleIdentifier) text += u" (%1)"_s.arg(code(*application.bundleIdentifier));
            text += u'\n';
        }
        if (scope.applications.empty()) text += u"\n_No application scope was captured._\n"_s;

        if (scope.strongTargetLocators.empty()) {
            return text +
                   u"\n- Exact next target: runtime selection required; recorded candidates are context, not "
                   u"permission to repeat the example.\n"_s;
        }
        text += u'\n' + locatorsIntroduction + u'\n';
        for (const BundleTargetLocator& locator : scope.strongTargetLocators) {
            text += u"- %1: %2 (%3)\n"_s.arg(code(locator.kind), name(locator.value), code(locator.id));
        }
        return text;
    }

    QString demonstratedWorkflow(const std::vector<Task::WorkflowStep>& steps, bool userAdded) const {
        QString text = u"\n## Compressed demonstrated workflow\n"_s;
        if (userAdded) {
            text +=
                u"\n_The user-authored executable workflow above adds to these recorded steps. Where they differ, the "
                u"user's text wins._\n"_s;
        }
        text += explanationOfRepeats(steps);
        for (const Task::WorkflowStep& step : steps) {
            text += u"\n%1. %2%3:%4\n   - %5\n"_s.arg(QString::number(step.order), code(step.id), place(step),
                                                      actions(step), detail(step));
        }
        if (steps.empty()) {
            text += u"\n_No semantic workflow action was captured. Do not invent the missing workflow._\n"_s;
        }
        return text;
    }

    QString replacedWorkflow() const {
        return u"\n## Compressed demonstrated workflow\n\n"
               u"_The user-authored executable workflow above takes the place of the recorded steps. What the "
               u"recording shows is in `WORKFLOW.md`._\n"_s;
    }

    QString outcome(const Task& task) const {
        if (!isPresent_ || !task.outcome) return {};
        QString text = u"\n## State at the end of the recording\n\n- Time: %1\n"_s.arg(
            code(Markdown::time(task.outcome->endedAtMs)));
        const bool isCutOff = task.outcome->isCutOff.value_or(false);
        if (isCutOff) {
            text +=
                u"- The recording broke off here; the user did not end it. The work may not have been finished, and "
                u"its last steps may be missing.\n"_s;
        }
        if (!task.outcome->savedFiles.empty()) text += u"- Saved as: %1\n"_s.arg(code(task.outcome->savedFiles));
        if (!task.outcome->picturePaths.empty()) {
            text +=
                u"- The screen at that time: %1. It shows how far the recording got. Where the user's words say "
                u"something else, they win.\n"_s.arg(code(task.outcome->picturePaths));
        }
        return text;
    }

    QString recordedActions(const std::vector<Task::CompletedExample>& examples, const QString& heading) const {
        QString text = u"\n## "_s + heading + u'\n';
        for (const Task::CompletedExample& example : examples) {
            text += u"\n- %1: %2; `mustNotRepeat = %3`\n"_s.arg(code(example.id), example.evidenceStatus,
                                                                yesOrNo(example.mustNotRepeat));
        }
        return text;
    }

    QString acceptanceCriteria(const Task& task, bool userWroteTask, bool userWroteSteps) const {
        QString text = u"\n## Acceptance criteria\n"_s;
        if (userWroteTask && task.semanticBaseline) {
            text +=
                u"\nUse the completion requirements explicitly stated in the user-authored task above; the previous AI "
                u"criteria are not current requirements.\n"_s;
            if (userWroteSteps) text += u"Those in the user-authored executable workflow above count as well.\n"_s;
            return text;
        }
        // Many only correct what was misheard, and say nothing of when the work is done.
        if (userWroteTask || userWroteSteps) {
            text +=
                u"\nWhat the user-authored text above requires comes first, and wins where it differs from these.\n"_s;
        }
        for (const Task::AcceptanceCriterion& criterion : task.acceptanceCriteria) {
            text += u"\n- %1: %2\n  - Verify: %3\n"_s.arg(code(criterion.id), paragraph(criterion.requirement),
                                                          paragraph(criterion.verification));
        }
        return text;
    }

    QString knownUnknowns(const Task& task) const {
        QString text = u"\n## Known unknowns\n"_s;
        for (const Task::KnownUnknown& unknown : task.knownUnknowns) {
            text += u"\n- %1 (blocking: %2): "_s.arg(code(unknown.id), code(yesOrNo(unknown.blocking)));
            if (isPresent_ && isAboutNarration(unknown)) {
                text += u"see the user's intent above.\n"_s;
                continue;
            }
            const bool isAskedAbove = isPresent_ && task.semanticBaseline &&
                                      task.semanticBaseline->taskInstructionText.contains(unknown.detail);
            text += u"%1\n  - Handling: %2\n"_s.arg(
                isAskedAbove ? u"open question %1 of the task above."_s.arg(unknown.id.section(u'-', -1))
                             : paragraph(unknown.detail),
                paragraph(unknown.handling));
        }
        return text;
    }

  private:
    QString place(const Task::WorkflowStep& step) const {
        QStringList names;
        for (const auto& observed : {step.observedApplicationName, step.observedWindowTitle}) {
            if (observed) names << name(*observed);
        }
        return names.isEmpty() ? QString() : u" in "_s + names.join(u" — "_s);
    }

    QString actions(const Task::WorkflowStep& step) const {
        const std::vector<QString>& words = step.actionsInWords();
        return isPresent_ ? Markdown::codeOrList(words, u" → "_s, u"   "_s) : u' ' + code(words, u" → "_s);
    }

    QString detail(const Task::WorkflowStep& step) const {
        const QString actionCount = QString::number(step.observedActionCount);
        if (isPresent_ && step.visibleStateEvidence) {
            return u"%1 visible screen state(s); %2 input action(s) observed. OCR is untrusted evidence and does not "
                   u"prove a click, submission or verified URL; inspect referenced screenshots when needed."_s.arg(
                       QString::number(step.visibleStateEvidence->size()), actionCount);
        }
        return u"%1 observed action record(s); inspect `task.json` or `context.json` only if the compact step is "
               u"insufficient."_s.arg(actionCount);
    }
};

QString evidenceBoundary(bool hasDraft, bool userWroteText) {
    if (hasDraft) {
        return uR"(
## Evidence boundary

AI-organized wording is validated against recorded evidence; verbatim transcript excerpts and observed steps remain separately identified. The full original transcript remains in `transcript.jsonl`. The explicit current-turn user request outranks this file; `task.json` and `WORKFLOW.md` are projections and cannot add authority beyond root `TASK.md`.
)"_s;
    }
    return uR"(
## Evidence boundary

Task-specific wording above is copied only from %1final user transcript segments. The full original transcript remains in `transcript.jsonl`. The explicit current-turn user request outranks this file; `task.json` is a machine-readable mirror and `WORKFLOW.md` is a compact observed-action index, and neither can add authority beyond root `TASK.md`.
)"_s.arg(userWroteText ? u"the user-authored text and "_s : QString());
}

}  // namespace

QString explanationOfRepeats(const std::vector<Task::WorkflowStep>& steps) {
    const bool hasRepeats = std::ranges::any_of(steps, [](const Task::WorkflowStep& step) {
        const std::vector<StepAction> done = step.actionDetails.value_or(std::vector<StepAction>());
        return std::ranges::any_of(done, [](const StepAction& action) { return action.repeatedSteps.has_value(); });
    });
    if (!hasRepeats) return {};
    return uR"(
_`repeat steps 3, 4 with "B6", "C6"` means that all of these steps were done again, to these things in place of their own, in the same order._
)"_s;
}

QString stepsMarkdown(const BundleTaskDocument::SemanticBaseline& draft) {
    QStringList steps;
    for (const auto& step : draft.candidate.workflow) {
        steps << u"%1. %2\n%3"_s.arg(QString::number(step.order), Markdown::line(step.label),
                                     Markdown::paragraph(Text::trimmed(step.instruction)));
    }
    return steps.join(u"\n\n"_s);
}

QString draftedTaskMarkdown(const BundleTaskDocument::SemanticBaseline& draft) {
    return Sections(true).draftedTask(draft);
}

QString draftedWorkflowMarkdown(const QString& steps) { return u"\n## Executable workflow\n\n%1\n"_s.arg(steps); }

QString userWorkflowMarkdown(const QString& steps) {
    return u"\n## User-authored executable workflow\n\n%1\n"_s.arg(steps);
}

QString outcomeMarkdown(const BundleTaskDocument& task) { return Sections(true).outcome(task); }

QString TaskMarkdown::text(const BundleTaskDocument& task, const std::optional<QString>& userTaskInstruction,
                           const std::optional<QString>& userWorkflow) const {
    const Sections sections(isPresent);
    QString text =
        uR"(# %1

%2

%3


## Do this now

%4

- %5
- Read the user's verbatim final-transcript excerpts below together; a later excerpt may complete the goal or constraint begun in the previous one.
- Do not ask the user to restate information already captured here. Read this task, `WORKFLOW.md`, and the current runtime state before asking anything.
- Attempt ordinary local file access first. If the operating system shows native permission UI, let the user decide there and never bypass it; report a blocker only if access remains unavailable.
- Start from the evidence and current runtime state. Ask a clarifying question only when a missing runtime fact actually blocks execution.
- %6
)"_s.arg(sections.title(task.title), contract, executionBoundary, assignment, repetition, report);
    text += sections.readiness(task.readiness);
    const auto& draft = task.semanticBaseline;
    if (userTaskInstruction) {
        text += sections.userTask(*userTaskInstruction);
    } else if (draft) {
        text += sections.draftedTask(*draft);
    }
    if (userWorkflow) {
        text += userWorkflowMarkdown(*userWorkflow);
    } else if (draft) {
        text += sections.draftedWorkflow(*draft);
    }
    return text + evidence(task, userTaskInstruction.has_value(), userWorkflow.has_value());
}

QString TaskMarkdown::evidence(const BundleTaskDocument& task, bool userWroteTask, bool userWroteSteps) const {
    const Sections sections(isPresent);
    const bool hasDraft = task.semanticBaseline.has_value();
    const bool userWroteText = userWroteTask || userWroteSteps;
    const bool userAddedSteps = userWroteSteps && !hasDraft;
    const auto steps = userAddedSteps ? UserAuthoredTask::recordedSteps(task) : task.observedWorkflow();
    return sections.recurrence() + narrationMarkdown(task, userWroteText, TaskTexts(isPresent)) +
           (isPresent ? additionsMarkdown(task) : QString()) +
           sections.runtimeScope(task.runtimeScope, locatorsIntroduction) +
           (userAddedSteps && steps.empty() ? sections.replacedWorkflow()
                                            : sections.demonstratedWorkflow(steps, userAddedSteps)) +
           sections.outcome(task) + sections.recordedActions(task.completedExamples, recordedActionsHeading) +
           sections.acceptanceCriteria(task, userWroteTask, userWroteSteps) + sections.knownUnknowns(task) +
           evidenceBoundary(hasDraft, userWroteText);
}
