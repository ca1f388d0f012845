#pragma once

#include "Platform/Linux/X11/X11Connection.h"

/// Knows whether some program has the whole keyboard or pointer, as for an open menu. The server only gives them to a
/// window that is shown, but tells first when somebody has them: this one never gets them.
class X11Grabs {
  public:
    /// The connection has to outlive it.
    explicit X11Grabs(const X11Connection& x);

    bool isKeyboardTaken() const;
    bool isPointerTaken() const;

  private:
    const X11Connection& x_;
    const xcb_window_t neverShown_;
};
