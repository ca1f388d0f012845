#pragma once

#include <QByteArray>

#include <optional>

/// An answer with its headers. It may announce more than it has.
inline QByteArray httpAnswer(const QByteArray& status, const QByteArray& content, const QByteArray& headers = {},
                             std::optional<qsizetype> announced = {}) {
    return "HTTP/1.1 " + status + "\r\nContent-Length: " + QByteArray::number(announced.value_or(content.size())) +
           "\r\n" + headers + "Connection: close\r\n\r\n" + content;
}
