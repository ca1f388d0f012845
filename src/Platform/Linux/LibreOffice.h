#pragma once

#include <QString>

#include <optional>

/// What LibreOffice says of itself, on any desktop.
namespace LibreOffice {

/// Told by its name on the accessibility bus, or by the class of its windows.
inline bool isCalled(const QString& name) { return name.startsWith(u"soffice"); }

/// The file in what it calls a document: "file:///home/me/Sales%202026.ods - LibreOffice Spreadsheets".
inline std::optional<QString> addressIn(const QString& document) {
    return document.startsWith(u"file:///") ? std::optional(document.section(u' ', 0, 0)) : std::nullopt;
}

}  // namespace LibreOffice
