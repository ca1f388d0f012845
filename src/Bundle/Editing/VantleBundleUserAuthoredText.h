#pragma once

#include "Bundle/Inspection/VantleBundleInspection.h"

/// What a user wrote about a task, as a stored work bundle holds it.
///
/// task.json has these texts to themselves. Where it lacks them, they are looked for in the Markdown documents, which
/// hold much else: there only the marks count that our writers put at the beginning of a line.
namespace VantleBundleUserAuthoredText {

/// The task that the user wrote.
std::optional<QString> instruction(const VantleBundleInspection& bundle);
/// The steps.
std::optional<QString> workflow(const VantleBundleInspection& bundle);

/// What TASK.md marks as the task itself, whoever wrote it, without white space around it.
std::optional<QString> markedTask(const VantleBundleInspection& bundle);
/// The steps in WORKFLOW.md, without white space around them.
std::optional<QString> notes(const VantleBundleInspection& bundle);

/// The task between the marks by which it is found again. The origin says who wrote it.
QString markedTaskMarkdown(const QString& task, const QString& origin = UserAuthoredText().provenance);
/// The section of TASK.md with the steps that the user wrote.
QString stepsMarkdown(const QString& steps);
/// WORKFLOW.md with the steps that the user wrote.
QString workflowMarkdown(const QString& notes, const QUuid& sourceBundleID);

}  // namespace VantleBundleUserAuthoredText
