#include "Core/Text/LanguageCode.h"

#include <algorithm>

QString Text::languageCode(const QString& localeIdentifier) {
    const auto end = std::ranges::find_if(localeIdentifier, [](QChar character) { return !character.isLetter(); });
    return localeIdentifier.first(end - localeIdentifier.begin()).toLower();
}
