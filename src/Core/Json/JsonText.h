#pragma once

#include "Core/Error.h"

#include <QByteArray>
#include <QJsonValue>

/// A text that is not JSON, or a document without the form its reader needs.
class JsonError final : public InternalError {
  public:
    using InternalError::InternalError;
    QString logDetail() const override { return {}; }
};

enum class JsonStyle {
    compact,   ///< one line, no blanks
    indented,  ///< one member a line, for files that people may open
};

/// Reads any JSON value, bare ones such as `null` or `12` included. Throws JsonError.
QJsonValue parseJson(const QByteArray& text);

/// Writes the same bytes for the same value: members in the order of their keys' UTF-8 bytes, "/" as it is,
/// whole numbers without a fraction, every other number in the shortest form that reads back equal.
QByteArray writeJson(const QJsonValue& value, JsonStyle style = JsonStyle::compact);

/// A number as JSON. Throws JsonError when it is not finite: QJsonValue would silently turn it into null.
QJsonValue jsonNumber(double number);
