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
    bool tellsVisibleStates = true;  ///< apart from actions

    QString text(const BundleTaskDocument& task, const std::optional<QString>& userTaskInstruction,
                 const std::optional<QString>& userWorkflow) const;
};
