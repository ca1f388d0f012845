#pragma once

#include <QString>

#include <vector>

/// Characters as a person counts them (extended grapheme clusters): a letter with its accents, an emoji made of
/// several code points and the line end "\r\n" are one each.
namespace Text {

qsizetype characterCount(QStringView text);

/// Cheaper than counting when the text is short, as texts under a limit usually are.
bool hasMoreCharactersThan(QStringView text, qsizetype limit);

QString firstCharacters(const QString& text, qsizetype count);

/// The characters one by one, as views into `text`.
std::vector<QStringView> characters(QStringView text);

}  // namespace Text
