#pragma once

#include <QString>

/// Whether the application starts by itself when the user logs in. The user may also change that in the desktop's own
/// settings, so it is looked up each time.
namespace LoginItem {

/// Whether that is how it was started: then nobody has asked for a window.
bool hasStartedApplication();

bool isEnabled();
/// Throws FileError.
void setEnabled(bool isEnabled);

}  // namespace LoginItem
