#pragma once

#include <QStringList>

/// Agents and editors are known by identifiers of another system; here the same programs have desktop entries with ids
/// of their own.
namespace ApplicationAliases {

/// The ids that the program may have here, the most usual one first; none when it does not exist here.
QStringList idsOf(const QString& identifier);

/// Classes that the windows of some editions have, although their desktop entries don't tell.
QStringList windowClassesOf(const QString& desktopID);

}  // namespace ApplicationAliases
