#include "Core/Text/Canonical.h"

#include "Core/Text/IcuText.h"

#include <algorithm>
#include <set>

QString Text::canonical(const QString& text) { return text.normalized(QString::NormalizationForm_C); }

bool Text::sameText(const QString& a, const QString& b) { return a == b || canonical(a) == canonical(b); }

std::weak_ordering Text::compare(const QString& a, const QString& b) {
    const QString first = canonical(a);
    const QString second = canonical(b);
    return IcuText::view(first).compareCodePointOrder(IcuText::view(second)) <=> 0;
}

std::vector<QString> Text::withoutRepeats(const std::vector<QString>& texts) {
    std::vector<QString> kept;
    std::set<QString, Less> seen;
    std::ranges::copy_if(texts, std::back_inserter(kept),
                         [&](const QString& text) { return seen.insert(text).second; });
    return kept;
}
