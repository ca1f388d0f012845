#pragma once

#include "Platform/Linux/X11/X11CanvasKeyboard.h"
#include "Platform/Linux/X11/X11EventSource.h"

#include <QRect>

#include <chrono>
#include <map>
#include <vector>

/// Knows which windows have come to the desktop or left it of late, and when the compositor itself had the keyboard.
///
/// Lives on the event loop of the thread that made it, and answers there.
class X11WindowChanges {
  public:
    X11WindowChanges();

    /// What covered this place at that time of the monotonic clock and has left since, the newest one first.
    std::vector<xcb_window_t> closedSince(std::chrono::nanoseconds time, QPoint place);
    /// What the desktop shows has come there after that time.
    bool hasOpenedSince(std::chrono::nanoseconds time, xcb_window_t window);
    /// Whether a key or button that was pressed then, and was not asked about yet, went to the compositor and to no
    /// window.
    bool wentToCompositor(std::chrono::nanoseconds press);

  private:
    struct Window {
        QRect frame;
        std::chrono::nanoseconds openedAt{};
        std::chrono::nanoseconds closedAt{};
        bool isDestroyed = false;
    };

    void findWindows();
    void follow(const xcb_generic_event_t& event, std::chrono::nanoseconds now);

    X11EventSource events_;
    X11CanvasKeyboard keyboard_;
    std::chrono::nanoseconds keyboardReturned_{};
    std::map<xcb_window_t, Window> windows_;  ///< what lies on the desktop itself, or did a moment ago
};
