#pragma once

#include <QString>

/// Brings written forms of a term together, the same way whatever the user's language.
namespace VocabularyTextNormalizer {

/// Composed (NFC), with one blank between words and none at the ends.
QString cleanDisplayText(const QString& text);

/// Two written forms mean the same term when their keys are equal: case, accents and width don't count.
QString matchKey(const QString& text);

}  // namespace VocabularyTextNormalizer
