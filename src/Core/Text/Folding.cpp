#include "Core/Text/Folding.h"

#include "Core/Text/Canonical.h"
#include "Core/Text/IcuText.h"

#include <QList>

#include <unicode/uchar.h>
#include <unicode/uscript.h>

namespace {

bool losesAccents(char32_t letter) {
    UErrorCode status = U_ZERO_ERROR;
    const UScriptCode script = uscript_getScript(static_cast<UChar32>(letter), &status);
    return script == USCRIPT_LATIN || script == USCRIPT_GREEK || script == USCRIPT_CYRILLIC;
}

bool isFullOrHalfWidth(QChar unit) { return unit == u'\u3000' || (unit >= u'\uFF00' && unit <= u'\uFFEF'); }

}  // namespace

QString Text::foldCase(const QString& text) {
    const QString composed = canonical(text);
    icu::UnicodeString folded = IcuText::view(composed);
    return canonical(IcuText::toQString(folded.foldCase()));
}

QString Text::foldAccents(const QString& text) {
    QString kept;
    bool dropsMarks = false;
    for (const char32_t codePoint : text.normalized(QString::NormalizationForm_D).toUcs4()) {
        const bool isMark = (U_GET_GC_MASK(static_cast<UChar32>(codePoint)) & U_GC_M_MASK) != 0;
        if (!isMark) dropsMarks = losesAccents(codePoint);
        if (!isMark || !dropsMarks) kept += QString::fromUcs4(&codePoint, 1);
    }
    return canonical(kept);
}

QString Text::foldWidth(const QString& text) {
    QString folded;
    for (const QChar unit : text) {
        const QString character(unit);
        folded += isFullOrHalfWidth(unit) ? character.normalized(QString::NormalizationForm_KC) : character;
    }
    return canonical(folded);
}
