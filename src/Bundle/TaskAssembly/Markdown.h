#pragma once

#include <QString>

#include <vector>

/// Pieces of the Markdown documents of a work bundle.
///
/// Whatever comes from outside stays what it is, text: an agent could obey it if it passed for a part of the document.
/// Titles, names and addresses, which strangers choose, enter it as `code`, so that one sees where they begin and end.
/// What was heard and what a language model answers is a `line` or a `paragraph`. None of them holds anything
/// invisible, nor a comment, which marks parts of the document, and lines and paragraphs begin with nothing that makes
/// a heading, a quote, a list or a block of code.
namespace Markdown {

/// The text on one line, without white space around it.
QString line(const QString& text);

/// The text with its line ends.
QString paragraph(const QString& text);

/// A line that may follow the "#" of a heading.
QString title(const QString& text);

/// `text`, on one line
QString code(const QString& text);
/// `one`, `two`
QString code(const std::vector<QString>& texts, const QString& separator = QStringLiteral(", "));

/// What follows a colon: a space and the texts in one line, or a list below it where they would fill a page.
QString codeOrList(const std::vector<QString>& texts, const QString& separator, const QString& indentation);

/// A time in the recording: minutes and seconds, "01:05" or "125:09".
QString time(qint64 offsetMs);

}  // namespace Markdown
