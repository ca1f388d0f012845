#pragma once

#include <QStringList>

/// Agents and editors are known by identifiers of another system; here the same programs have desktop entries with ids
/// of their own.
namespace ApplicationAliases {

/// The ids that the program may have here, the most usual one first; none when it does not exist here.
QStringList idsOf(const QString& identifier);

/// True when the desktop entry's id is the identifier itself or one of its aliases.
bool isSame(const QString& identifier, const QString& desktopID);

}  // namespace ApplicationAliases
