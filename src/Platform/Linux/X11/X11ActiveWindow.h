#pragma once

#include "Platform/Linux/X11/X11EventSource.h"

/// The window that the user works in, known before anybody asks.
///
/// Lives on the event loop of the thread that made it, and answers there.
class X11ActiveWindow {
  public:
    X11ActiveWindow();

    /// 0 for none. Only without a window manager this has to ask the server: nobody tells of changes then.
    xcb_window_t current() const;

  private:
    void refresh();

    X11EventSource events_;
    bool isManaged_ = false;
    xcb_window_t window_ = XCB_NONE;
};
