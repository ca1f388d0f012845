#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Core/Models/Session/AssetRecord.h"

/// Writes the documents of a work bundle that an agent reads first, from the task document. Their sentences are part of
/// the format: stored bundles are recognised by them, to the letter.
namespace TaskAssemblyMarkdownRenderer {

/// START_HERE.md: how to begin, and how much the recording tells.
QString startHereMarkdown(const BundleTaskDocument& task, const BundleCaptureCompleteness& captureCompleteness);

/// TASK.md: the assignment itself. What the user wrote takes the place of the texts of an accepted AI draft, or else
/// adds to what was recorded.
QString taskMarkdown(const BundleTaskDocument& task, const std::optional<QString>& userTaskInstruction = {},
                     const std::optional<QString>& userWorkflow = {});

/// The part of TASK.md that tells what was recorded and added, for a document that begins with a text of the user's.
QString evidenceMarkdown(const BundleTaskDocument& task, bool userWroteTask, bool userWroteSteps);

/// WORKFLOW.md: the steps of the recording in brief. `assets` are those of the bundle.
QString workflowMarkdown(const BundleTaskDocument& task, const std::vector<AssetRecord>& assets);

}  // namespace TaskAssemblyMarkdownRenderer
