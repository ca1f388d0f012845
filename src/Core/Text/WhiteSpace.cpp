#include "Core/Text/WhiteSpace.h"

#include <algorithm>

namespace {

bool isInk(QChar unit) { return !unit.isSpace() && unit != u'\u200B'; }

}  // namespace

QString Text::trimmed(const QString& text) {
    const auto start = std::ranges::find_if(text, isInk);
    auto end = text.end();
    while (end != start && !isInk(*(end - 1))) --end;
    return text.sliced(start - text.begin(), end - start);
}

bool Text::isBlank(QStringView text) { return std::ranges::none_of(text, isInk); }

QString Text::singleLine(QString text) {
    text.replace(u'\r', u' ');
    text.replace(u'\n', u' ');
    return trimmed(text);
}
