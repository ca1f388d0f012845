#pragma once

#include "Bundle/Editing/VantleBundleDraft.h"

#include <QJsonObject>

/// The documents of a revision that tell an agent what to do, for a bundle without an AI draft.
namespace RevisionTaskMarkdown {

/// Stands before the user's task.
inline const QString userTaskIntroduction = QStringLiteral(
    "## User-authored TASK authority\n\n"
    "The user-authored task below determines the specific work within the current dispatch and execution "
    "boundaries.\n\n");

/// TASK.md: what the user wrote or else the old text, under the present contract. `sourceTask` is the old task.json,
/// and `task` the task as it is told anew.
///
/// Throws a VantleBundleRevisionError for an old text in which the user's part can't be told from the rest.
QString taskMarkdown(const VantleBundleDraft& draft, const QJsonObject& sourceTask, const BundleTaskDocument& task);

/// What follows in TASK.md when it begins with the user's text, which is a whole document of its own. Nothing for any
/// other text. The document may have got another title since.
std::optional<QString> behindWholeDocument(const QString& taskMarkdown, const QString& instruction,
                                           const QString& title);

/// START_HERE.md. The origin says who wrote the task.
QString startHereMarkdown(const QString& title, const QString& taskAuthorityOrigin);

}  // namespace RevisionTaskMarkdown
