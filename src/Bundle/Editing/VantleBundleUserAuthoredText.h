#pragma once

#include <QString>
#include <QUuid>

#include <optional>

/// The form in which WORKFLOW.md holds what the user wrote about the steps.
namespace VantleBundleUserAuthoredText {

QString workflowMarkdown(const QString& notes, const QUuid& sourceBundleID);

/// The notes in such a document, without white space around them; nothing for any other WORKFLOW.md.
std::optional<QString> workflowBody(const QString& workflowMarkdown);

}  // namespace VantleBundleUserAuthoredText
