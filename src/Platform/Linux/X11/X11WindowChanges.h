#pragma once

#include "Platform/Linux/X11/X11EventSource.h"

#include <chrono>

/// Knows when a window last came to the desktop or left it.
///
/// Lives on the event loop of the thread that made it, and answers there.
class X11WindowChanges {
  public:
    X11WindowChanges();

    /// Whether the same windows are there as at that time of the monotonic clock. False also when it is not certain.
    bool isUnchangedSince(std::chrono::nanoseconds time);

  private:
    X11EventSource events_;
    std::chrono::nanoseconds lastChange_{};
};
