#include "Core/Uuid.h"

QString uuidText(const QUuid& uuid) { return uuid.toString(QUuid::WithoutBraces).toUpper(); }

std::optional<QUuid> uuidFromText(const QString& text) {
    // QUuid::fromString accepts rubbish after the identifier and reads what it can't parse as the null one.
    const QUuid uuid = QUuid::fromString(text);
    if (uuidText(uuid) != text.toUpper()) return std::nullopt;
    return uuid;
}

bool isCanonicalUuidText(const QString& text) {
    const auto uuid = uuidFromText(text);
    return uuid && uuidText(*uuid) == text;
}
