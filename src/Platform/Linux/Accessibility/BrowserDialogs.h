#pragma once

#include "Platform/Linux/Accessibility/KnownPrograms.h"

/// Chromium lets GTK draw its dialogs, such as the one for files. GTK describes them on the same place of the bus as
/// another program, which nobody lists: only from what has the keyboard there, the way leads to it.
namespace BrowserDialogs {

/// The program to ask about this window of the browser: `browser` itself, unless the window is such a dialog.
KnownProgram programFor(const DesktopWindow& window, const KnownProgram& browser, const AccessibilityBus& bus);

}  // namespace BrowserDialogs
