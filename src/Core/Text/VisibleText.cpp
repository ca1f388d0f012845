#include "Core/Text/VisibleText.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

bool hasLetterFromRightToLeft(const QString& text) {
    return std::ranges::any_of(text, [](QChar unit) {
        return unit.isLetter() && (unit.direction() == QChar::DirR || unit.direction() == QChar::DirAL);
    });
}

}  // namespace

QString Text::visible(QString text) {
    // Tags are letters that no font draws. They belong into the flags of regions only, behind a black one.
    static const QRegularExpression tags(
        uR"((\x{1F3F4}[\x{E0030}-\x{E0039}\x{E0061}-\x{E007A}]{3,6}\x{E007F})|[\x{E0000}-\x{E007F}])"_s);
    // One chooses how the character before it looks; a row of them spells something.
    static const QRegularExpression selectors(
        uR"((?<=[\x{FE00}-\x{FE0F}\x{E0100}-\x{E01EF}])[\x{FE00}-\x{FE0F}\x{E0100}-\x{E01EF}]+)"_s);
    static const QRegularExpression directions(uR"([\x{202A}-\x{202E}\x{2066}-\x{2069}])"_s);
    // Beside such letters these keep a bracket in its place; elsewhere they make "200 / 100" of "100 / 200".
    static const QRegularExpression directionMarks(uR"([\x{200E}\x{200F}\x{061C}])"_s);
    text.replace(tags, uR"(\1)"_s).remove(selectors).remove(directions);
    return hasLetterFromRightToLeft(text) ? text : text.remove(directionMarks);
}
