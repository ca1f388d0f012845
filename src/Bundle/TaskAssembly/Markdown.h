#pragma once

#include <QString>

#include <vector>

/// Pieces of the Markdown documents of a work bundle.
///
/// Names and identities come from recorded programs and pages. On one line they can't pass for a line of the document,
/// which an agent might take for an instruction.
namespace Markdown {

/// What may follow the "#" of a heading.
QString title(const QString& text);

/// Paragraphs that a language model wrote. None of their lines is a heading or a comment of the document.
QString prose(const QString& text);

/// `text`
QString code(const QString& text);
/// `one`, `two`
QString code(const std::vector<QString>& texts, const QString& separator = QStringLiteral(", "));

/// A time in the recording: minutes and seconds, "01:05" or "125:09".
QString time(qint64 offsetMs);

}  // namespace Markdown
