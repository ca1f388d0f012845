#pragma once

#include <QString>

/// Whether the application starts by itself when the user logs in. The user may also change that in the desktop's own
/// settings, so it is looked up each time.
namespace LoginItem {

bool isEnabled();
/// Throws FileError.
void setEnabled(bool isEnabled);

}  // namespace LoginItem
