#pragma once

#include <QString>

#include <optional>

/// The texts by which stored documents and the clipboard name local files: "file:///home/me/My%20Notes".
namespace FileUrl {

QString text(const QString& path);

/// The absolute path; nothing for anything but a file of this machine.
std::optional<QString> path(const QString& text);

}  // namespace FileUrl
