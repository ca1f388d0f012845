#include "Core/Models/VocabularyTextNormalizer.h"

#include "Core/Text/Canonical.h"
#include "Core/Text/Folding.h"

QString VocabularyTextNormalizer::cleanDisplayText(const QString& text) { return Text::canonical(text).simplified(); }

QString VocabularyTextNormalizer::matchKey(const QString& text) {
    // The compatibility form takes care of width, among other things.
    const QString plain = cleanDisplayText(text).normalized(QString::NormalizationForm_KC);
    return Text::foldCase(Text::foldAccents(plain)).toLower();
}
