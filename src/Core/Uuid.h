#pragma once

#include <QString>
#include <QUuid>

#include <optional>

/// The stored form: 36 characters, upper-case hexadecimal, no braces.
QString uuidText(const QUuid& uuid);

/// Reads the 36-character form in either case and nothing else.
std::optional<QUuid> uuidFromText(QStringView text);

/// True for the exact text that uuidText writes; names of our own files and folders must pass it.
bool isCanonicalUuidText(QStringView text);
