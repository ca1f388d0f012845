#pragma once

#include <QString>

/// The texts of the interface name keys and parts as another system calls them. This is the one table that says
/// what they are called here.
namespace SystemWords {

/// The text with this system's words: "press ⌘V" becomes "press Ctrl+V", "on this Mac" "on this computer".
/// Meant for texts as they stand in the code, before titles, paths and other values go in.
QString replacedIn(QStringView text);

}  // namespace SystemWords
