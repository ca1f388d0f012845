#include "Core/Text/Canonical.h"

#include "Core/Text/IcuText.h"

QString Text::canonical(const QString& text) { return text.normalized(QString::NormalizationForm_C); }

bool Text::sameText(const QString& a, const QString& b) { return a == b || canonical(a) == canonical(b); }

std::weak_ordering Text::compare(const QString& a, const QString& b) {
    const QString first = canonical(a);
    const QString second = canonical(b);
    return IcuText::view(first).compareCodePointOrder(IcuText::view(second)) <=> 0;
}
