#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

/// TASK.md in one generation of its wording. All generations share the rest of the text: it may not change without
/// thought for LegacyTaskV2MarkdownRenderer, which recognises stored documents by writing them again.
struct TaskMarkdown {
    QString contract;  ///< who has the last word, and what starts the work
    QString executionBoundary;
    QString assignment;
    QString repetition;  ///< what to do about the actions in the recording
    QString report;
    QString locatorsIntroduction;
    QString recordedActionsHeading;
    /// Whether it tells what the program learned to tell since: visible states apart from actions, notes on the
    /// narration, and texts from outside so that they can't pass for parts of the document. Documents that are
    /// recognised to the letter have none of this.
    bool isPresent = true;

    QString text(const BundleTaskDocument& task, const std::optional<QString>& userTaskInstruction,
                 const std::optional<QString>& userWorkflow) const;

    /// The sections behind the assignment: what was recorded, what was added since, and what nobody knows. The user's
    /// texts take nothing of it away but the recorded steps, which WORKFLOW.md still tells.
    QString evidence(const BundleTaskDocument& task, bool userWroteTask, bool userWroteSteps) const;
};

/// The steps of a draft, with our numbers before the model's words.
QString stepsMarkdown(const BundleTaskDocument::SemanticBaseline& draft);

/// Stands before the user's task where it takes the place of a draft.
inline const QString userTaskIntroduction = QStringLiteral(R"(
## User-authored task

The user's edits below override conflicting AI-generated steps or earlier completion criteria. The preserved AI baseline is history, not permission to undo these edits.
)");

/// The sections with the texts of a draft, and the one with the user's steps that take the place of its own.
QString draftedTaskMarkdown(const BundleTaskDocument::SemanticBaseline& draft);
QString draftedWorkflowMarkdown(const QString& steps);
QString userWorkflowMarkdown(const QString& steps);

/// What `repeat` stands for, if one of the steps says so.
QString explanationOfRepeats(const std::vector<BundleTaskDocument::WorkflowStep>& steps);

/// The section that shows what came of the work; empty when that is not known.
QString outcomeMarkdown(const BundleTaskDocument& task);
