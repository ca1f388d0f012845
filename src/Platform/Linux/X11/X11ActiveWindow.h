#pragma once

#include "Platform/Linux/X11/X11EventSource.h"

#include <chrono>
#include <deque>

/// The window that the user works in, known before anybody asks.
///
/// Lives on the event loop of the thread that made it, and answers there.
class X11ActiveWindow {
  public:
    X11ActiveWindow();

    /// 0 for none. Only without a window manager this has to ask the server: nobody tells of changes then.
    xcb_window_t current() const;
    /// The one at that time of the monotonic clock, a moment ago: what the user did then may have closed it.
    xcb_window_t at(std::chrono::nanoseconds time);

  private:
    struct Turn {
        std::chrono::nanoseconds since;
        xcb_window_t window;
    };

    void refresh(std::chrono::nanoseconds time);

    X11EventSource events_;
    bool isManaged_ = false;
    xcb_window_t window_ = XCB_NONE;
    std::deque<Turn> turns_;  ///< the last ones
};
