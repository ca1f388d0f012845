#include "Core/Uuid.h"

QString uuidText(const QUuid& uuid) {
    QString text = uuid.toString(QUuid::WithoutBraces);
    // To look each letter up in Unicode's tables took a seventh of the time in which a task library is read.
    for (QChar& letter : text) {
        if (letter >= u'a') letter = QChar(letter.unicode() - u'a' + u'A');
    }
    return text;
}

std::optional<QUuid> uuidFromText(const QString& text) {
    // QUuid::fromString accepts rubbish after the identifier and reads what it can't parse as the null one.
    const QUuid uuid = QUuid::fromString(text);
    if (text.size() != 36 || (uuid.isNull() && text != uuidText(uuid))) return std::nullopt;
    return uuid;
}

bool isCanonicalUuidText(const QString& text) {
    const auto uuid = uuidFromText(text);
    return uuid && uuidText(*uuid) == text;
}
