#pragma once

#include "Platform/Linux/X11/X11CanvasKeyboard.h"
#include "Platform/Linux/X11/X11EventSource.h"
#include "Platform/Linux/X11/X11Grabs.h"

#include <QRegion>

#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <vector>

/// Knows which windows have come to the desktop or left it of late, and when the compositor itself had the keyboard.
/// Whether that was before or after a press is right also when this computer is busy and hears of both late.
///
/// Lives on the event loop of the thread that made it, and answers there.
class X11WindowChanges {
  public:
    /// `moved` is told of each window that has got another place or size.
    explicit X11WindowChanges(std::function<void(xcb_window_t)> moved = [](xcb_window_t) {});

    /// What covered this place at that time of the monotonic clock and has left since, the newest one first.
    std::vector<xcb_window_t> closedSince(std::chrono::nanoseconds time, QPoint place);
    /// What the desktop shows has come there after that time.
    bool hasOpenedSince(std::chrono::nanoseconds time, xcb_window_t window);
    /// One that a click beside it only closes: anywhere if it takes the pointer, else in its own program.
    struct Menu {
        xcb_window_t window;
        bool takesPointer;
    };
    /// The menus and lists that were open then; none if the place lies in one of them.
    std::vector<Menu> menusBeside(std::chrono::nanoseconds press, QPoint place);
    /// Those that were open when a key was pressed, and had not been yet at the click before it.
    std::vector<Menu> menusOpenedBetween(std::chrono::nanoseconds click, std::chrono::nanoseconds key);
    /// Whether a key or button that was pressed then went to the compositor and to no window.
    bool wentToCompositor(std::chrono::nanoseconds press);
    /// The same for a key that belongs to the whole desktop, such as one that changes to another workspace.
    bool wasShortcut(std::chrono::nanoseconds press);

  private:
    struct Window {
        bool covers(QPoint place) const;
        bool wasOpenMenu(std::chrono::nanoseconds press) const;

        QRect frame;
        QRegion clickable;  ///< in there, if it is a menu: some have a shadow around them
        std::chrono::nanoseconds openedAt{};
        std::chrono::nanoseconds closedAt{};
        bool isDestroyed = false;
        bool isMenu = false;
        bool takesPointer = false;
    };

    /// The last times that somebody had something.
    class Turns {
      public:
        void note(bool hasIt, std::chrono::nanoseconds since);
        void placeBefore(std::chrono::nanoseconds press);
        bool include(std::chrono::nanoseconds moment) const;

      private:
        struct Turn {
            std::chrono::nanoseconds begin, end;
        };
        std::deque<Turn> turns_;
    };

    void findWindows();
    void follow(const xcb_generic_event_t& event, std::chrono::nanoseconds now);
    void placeBefore(std::chrono::nanoseconds press);
    void findOutSoonWhetherItIsMenu(xcb_window_t opened);

    const std::function<void(xcb_window_t)> moved_;
    X11EventSource events_;
    X11CanvasKeyboard keyboard_;
    const X11Grabs grabs_;
    Turns compositor_;  ///< had the keyboard
    Turns shortcuts_;   ///< from their press on
    std::chrono::nanoseconds lastPress_{};
    std::map<xcb_window_t, Window> windows_;  ///< what lies on the desktop itself, or did a moment ago
};
