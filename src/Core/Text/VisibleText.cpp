#include "Core/Text/VisibleText.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

QString Text::visible(QString text) {
    // Tags are letters that no font draws. They belong into the flags of regions only, behind a black one.
    static const QRegularExpression tags(
        uR"((\x{1F3F4}[\x{E0030}-\x{E0039}\x{E0061}-\x{E007A}]{3,6}\x{E007F})|[\x{E0000}-\x{E007F}])"_s);
    // One chooses how the character before it looks; a row of them spells something.
    static const QRegularExpression selectors(
        uR"((?<=[\x{FE00}-\x{FE0F}\x{E0100}-\x{E01EF}])[\x{FE00}-\x{FE0F}\x{E0100}-\x{E01EF}]+)"_s);
    static const QRegularExpression overrides(uR"([\x{202D}\x{202E}])"_s);
    return text.replace(tags, uR"(\1)"_s).remove(selectors).remove(overrides);
}
