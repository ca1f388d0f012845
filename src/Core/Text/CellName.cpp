#include "Core/Text/CellName.h"

#include <QRegularExpression>

int CellName::columnIndex() const {
    int number = 0;
    for (const QChar letter : column) number = number * 26 + letter.unicode() - u'A' + 1;
    return number - 1;
}

std::optional<CellName> CellName::in(const QString& text) {
    static const QRegularExpression form(QStringLiteral("^([A-Z]{1,3})([0-9]{1,7})$"));
    const auto parts = form.match(text);
    return parts.hasMatch() ? std::optional(CellName{parts.captured(1), parts.captured(2)}) : std::nullopt;
}

CellName CellName::at(int row, int column) {
    QString letters;
    for (int left = column + 1; left > 0; left = (left - 1) / 26) letters.prepend(QChar(u'A' + (left - 1) % 26));
    return {letters, QString::number(row + 1)};
}
