#pragma once

#include <QList>
#include <QString>

/// Kinds of code points; `for (char32_t codePoint : text.toUcs4())` walks a text.
namespace Text {

/// A letter of any script, or a mark that belongs to one.
bool isLetter(char32_t codePoint);

/// A letter, a mark or a number of any script.
bool isAlphanumeric(char32_t codePoint);

/// A control or format character: a tab, a line end, a zero-width joiner.
bool isControl(char32_t codePoint);

/// A Chinese character; Japanese kana and Korean letters are none.
bool isIdeograph(char32_t codePoint);

}  // namespace Text
