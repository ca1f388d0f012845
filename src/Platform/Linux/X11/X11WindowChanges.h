#pragma once

#include "Platform/Linux/X11/X11CanvasKeyboard.h"
#include "Platform/Linux/X11/X11EventSource.h"

#include <chrono>

/// Knows when a window last came to the desktop or left it, and when the compositor itself had the keyboard.
///
/// Lives on the event loop of the thread that made it, and answers there.
class X11WindowChanges {
  public:
    X11WindowChanges();

    /// Whether the same windows are there as at that time of the monotonic clock. False also when it is not certain.
    bool isUnchangedSince(std::chrono::nanoseconds time);
    /// Whether a key or button that was pressed then, and was not asked about yet, went to the compositor and to no
    /// window.
    bool wentToCompositor(std::chrono::nanoseconds press);

  private:
    X11EventSource events_;
    X11CanvasKeyboard keyboard_;
    std::chrono::nanoseconds keyboardReturned_{};
    std::chrono::nanoseconds lastChange_{};
};
