#include "Core/Uuid.h"

// In bytes: to look each letter up in Unicode's tables took a seventh of the time in which a task library is read.
QString uuidText(const QUuid& uuid) { return QString::fromLatin1(uuid.toByteArray(QUuid::WithoutBraces).toUpper()); }

std::optional<QUuid> uuidFromText(const QString& text) {
    // QUuid::fromString accepts rubbish after the identifier and reads what it can't parse as the null one.
    const QUuid uuid = QUuid::fromString(text);
    if (uuid.toByteArray(QUuid::WithoutBraces) != text.toLatin1().toLower()) return std::nullopt;
    return uuid;
}

bool isCanonicalUuidText(const QString& text) {
    const auto uuid = uuidFromText(text);
    return uuid && uuidText(*uuid) == text;
}
