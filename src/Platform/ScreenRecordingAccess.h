#pragma once

#include "Core/Async/Async.h"

/// Whether this program can take pictures of the screen. Nobody has to allow it here, but not every desktop can do it.
namespace ScreenRecordingAccess {

/// What the display server says about itself, within about a millisecond.
bool preflight();

/// Whether the user is logged in under Wayland, which lets no program see the screen. About as quick.
bool isWaylandSession();

/// Whether there is a display and it really can be read. Throws what prevents that.
Async<bool> probe();

}  // namespace ScreenRecordingAccess
