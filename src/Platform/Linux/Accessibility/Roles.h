#pragma once

#include <QString>

#include <at-spi-2.0/atspi/atspi-constants.h>

/// What an element is, in the numbers that all programs use.
namespace Roles {

/// Such as "push button": the same word for all programs, since GTK 4 says them in the user's language, and Qt has some
/// of its own. Empty for numbers that no word is known for.
QString wordFor(AtspiRole role);

bool isWindow(AtspiRole role);
bool isMenu(AtspiRole role);      ///< or a menu bar
bool isMenuItem(AtspiRole role);  ///< also one that opens a menu
bool isTable(AtspiRole role);
bool isLong(AtspiRole role);       ///< may have thousands of parts
bool isScrolled(AtspiRole role);   ///< its parts may be larger than itself
bool isText(AtspiRole role);       ///< a short one, such as that on a button
bool isItem(AtspiRole role);       ///< of a menu, a list or a table
bool isArea(AtspiRole role);       ///< there to hold others
bool opensList(AtspiRole role);    ///< a box, or the title of a menu
bool isButton(AtspiRole role);     ///< does one thing, whichever part of it is clicked
bool isClickable(AtspiRole role);  ///< buttons, links, tabs and whatever else does something when it is clicked
bool isDocument(AtspiRole role);   ///< a file, not a web page
/// A field, or whatever is chosen or pressed by keyboard.
bool isFilledOrChosen(AtspiRole role);
/// Mostly named by what it shows, which may be what somebody has typed.
bool isNamedByContent(AtspiRole role);

}  // namespace Roles
