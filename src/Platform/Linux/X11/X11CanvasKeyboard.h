#pragma once

#include "Platform/Linux/X11/X11Connection.h"

/// Knows whether the compositor itself has the keyboard: for a list of windows, a search or a menu that it draws
/// without a window. It then belongs to the canvas, the window on which the compositor paints the desktop, and does so
/// before anything can be seen.
class X11CanvasKeyboard {
  public:
    /// The connection gets the root window's events of windows that come and go, and those others.
    explicit X11CanvasKeyboard(X11Connection& x, quint32 otherEvents = XCB_EVENT_MASK_NO_EVENT);

    /// Takes note of an event of the connection: it needs all of them. True when the compositor got the keyboard by it,
    /// or gave it back.
    bool isChangedBy(const xcb_generic_event_t& event);
    bool isTaken() const { return isTaken_; }

  private:
    void watch(xcb_window_t canvas);

    X11Connection& x_;
    bool isTaken_ = false;
};
