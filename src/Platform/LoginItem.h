#pragma once

#include <QString>

#include <span>

/// Whether the application starts by itself when the user logs in. The user may also change that in the desktop's own
/// settings, so it is looked up each time.
namespace LoginItem {

/// Whether that is how it was started: then nobody has asked for a window.
bool hasStartedApplication();

/// Then GNOME may not be ready. Waits until it tells its font and scale, which the toolkit reads only once: for `main`,
/// before the application object, with the words of the command line. Returns at once after any other start.
void awaitDesktop(std::span<const char* const> arguments);

bool isEnabled();
/// Throws FileError.
void setEnabled(bool isEnabled);

}  // namespace LoginItem
