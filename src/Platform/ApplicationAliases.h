#pragma once

#include "Platform/RunningApplication.h"

#include <QStringList>

/// Agents and editors are known by identifiers of another system; here the same programs have desktop entries with ids
/// of their own.
namespace ApplicationAliases {

/// The ids that the program may have here, the most usual one first; none when it does not exist here.
QStringList idsOf(const QString& identifier);

/// True when the desktop entry's id is the identifier itself or one of its aliases, in whatever letter case.
bool isSame(const QString& identifier, const QString& desktopID);

/// True when the running program is the one that the identifier means. A program without a desktop entry goes by the
/// class of its windows.
bool isSame(const QString& identifier, const RunningApplication& application);

/// Classes that the windows of some editions have, although their desktop entries don't tell.
QStringList windowClassesOf(const QString& desktopID);

}  // namespace ApplicationAliases
