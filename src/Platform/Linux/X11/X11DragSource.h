#pragma once

#include "Platform/Linux/X11/X11EventSource.h"

#include <chrono>

/// Knows when a program last gave the pointer something to carry, such as a file: it then owns a selection that is
/// there for that.
///
/// Lives on the event loop of the thread that made it, and answers there.
class X11DragSource {
  public:
    X11DragSource();

    /// Since this press of a button, on the monotonic clock.
    bool hasCarried(std::chrono::nanoseconds press);

  private:
    X11EventSource events_;
    std::chrono::nanoseconds lastBegin_{};
};
