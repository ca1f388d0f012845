#pragma once

#include <QString>

/// Taking away differences that don't matter to a comparison. The functions combine, and what they return is
/// composed, so that the results may be compared with == or searched:
///
///     Text::foldCase(Text::foldAccents(applicationName)).contains(wanted)
namespace Text {

/// Capitals become small letters, in every script and without regard to a language; "ß" becomes "ss".
QString foldCase(const QString& text);

/// Latin, Greek and Cyrillic letters lose their accents. Marks of other scripts stay: they change the letter.
QString foldAccents(const QString& text);

/// Full-width letters, digits and punctuation become the ordinary ones, half-width kana the full ones.
QString foldWidth(const QString& text);

}  // namespace Text
