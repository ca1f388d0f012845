#pragma once

#include "Platform/DesktopWindow.h"
#include "Platform/Linux/X11/X11Connection.h"

#include <QPoint>
#include <QRegion>

#include <vector>

/// The windows of all programs, asked for over the caller's own connection: inside a server grab this one is the
/// only connection that gets answers.
///
/// Works with every window manager that lists its windows, as today's all do, and without one. Window identifiers are 0
/// for "none".
namespace X11Windows {

struct Arrangement {
    /// Everything that can be seen, menus included, and the managed windows that are hidden now; the front one first.
    std::vector<DesktopWindow> windows;
    /// Whether the compositor may show any of them elsewhere, hidden ones too, as when the user switches between
    /// windows. Nobody else has their pixels at hand.
    bool isOverruled = false;
};
Arrangement arrangement(const X11Connection& x);
inline std::vector<DesktopWindow> all(const X11Connection& x) { return arrangement(x).windows; }

/// False while a window manager runs that does not list its windows, as when it is just starting: all windows then seem
/// to be its own.
bool canBeToldApart(const X11Connection& x);

bool hasManager(const X11Connection& x);
/// Whether somebody blends the windows of the desktop, so that they can be half transparent.
bool hasCompositor(const X11Connection& x);

/// Whether the compositor has made this window to paint on it, as it does for miniatures. True also when it is gone
/// already.
bool showsForCompositor(const X11Connection& x, xcb_window_t window);
/// Whether the compositor only takes clicks with this window, as some do on the empty desktop.
bool isPaneOfCompositor(const X11Connection& x, xcb_window_t window);

/// The windows that still exist, in the given order.
std::vector<DesktopWindow> describe(const X11Connection& x, const std::vector<xcb_window_t>& windows);

/// The window that the user works in: the window manager's active one, without a manager the one with the focus.
xcb_window_t active(const X11Connection& x);
/// The window whose program gets the key presses.
xcb_window_t withKeyboardFocus(const X11Connection& x);
/// False also for one that has closed.
bool isShown(const X11Connection& x, xcb_window_t window);
/// The window whose program gets the clicks at this place, also when it is the window's title bar.
xcb_window_t at(const X11Connection& x, QPoint point);
/// What the desktop shows at this place: that window, or the frame that the window manager has put around it. What the
/// user is dragging doesn't count.
xcb_window_t topLevelAt(const X11Connection& x, QPoint point);

/// The dialogs of the same program for which this managed window gets no input as long as they are open, by what the
/// desktop shows of them.
std::vector<xcb_window_t> dialogsBlocking(const X11Connection& x, xcb_window_t window);

/// Whether the window only fills the time until its program has started.
bool isSplashScreen(const X11Connection& x, xcb_window_t window);
/// Whether it is a part of the desktop such as the task bar.
bool isPanel(const X11Connection& x, xcb_window_t window);

/// Whether it is a menu or an open list of a program that keeps the click that closes it from what lies there, as those
/// made with GTK, Qt, Tk and Chromium do. Some tooltips look the same, but never take the pointer. Java passes the
/// click on, and calls its menus dialogs.
bool isClosedByClickBeside(const X11Connection& x, xcb_window_t window, bool isPointerTaken);

/// Where it gets the clicks, counted from its own corner: not in its shadow.
QRegion clickableArea(const X11Connection& x, xcb_window_t window);

/// The highest of the managed windows that cover this child of the root, by what the desktop shows of it.
xcb_window_t managedAbove(const X11Connection& x, xcb_window_t window);

/// Asks the window manager to bring a window to the front and give it the focus.
void activate(const X11Connection& x, xcb_window_t window);

}  // namespace X11Windows
