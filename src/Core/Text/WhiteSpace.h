#pragma once

#include <QString>

/// Removing white space and line breaks. U+200B, which Qt leaves standing, counts as white space at the ends of a
/// text. Where runs of white space become one blank, use QString::simplified.
namespace Text {

QString trimmed(const QString& text);

/// True when trimming leaves nothing.
bool isBlank(QStringView text);

/// The text on one line: each carriage return and each line feed becomes a blank, then both ends are trimmed.
QString singleLine(QString text);

}  // namespace Text
