#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

namespace Text {

/// The text behind these bytes, a byte order mark included, or nothing when they are not valid UTF-8.
/// QString::fromUtf8 puts replacement characters in and drops the mark.
std::optional<QString> fromUtf8(const QByteArray& bytes);

/// The same with one replacement character for each character that is broken, where QString::fromUtf8 puts one for
/// each of its bytes.
QString fromRepairedUtf8(const QByteArray& bytes);

}  // namespace Text
