#pragma once

#include "Platform/DesktopWindow.h"
#include "Platform/Linux/X11/X11Connection.h"

#include <optional>
#include <vector>

/// What is known about windows. The questions about all of them go out at once, since each round trip takes its time.
/// X11Windows says which windows there are.
namespace X11WindowFacts {

/// A window and the child of the root that it lies in: the window manager's frame, or the window itself.
struct PlacedWindow {
    xcb_window_t id, topLevelID;
};

/// What decides whether a window can be seen.
struct Desktop {
    std::vector<xcb_window_t> managed;
    xcb_window_t compositor = XCB_NONE;  ///< a window of the program that blends the desktop's windows
    QRect area;
    /// The workspace that is shown. Only known where the window manager is the compositor too: such a one keeps the
    /// windows of other workspaces as if they could be seen.
    std::optional<quint32> workspace;
};

/// The questions about that, under way from the beginning: others can be asked before the answer is taken.
class DesktopQuestions {
  public:
    explicit DesktopQuestions(const X11Connection& x);

    Desktop answer(const X11Connection& x) const;

  private:
    xcb_get_property_cookie_t managed_;
    xcb_get_selection_owner_cookie_t compositor_;
    xcb_get_geometry_cookie_t area_;
    xcb_get_property_cookie_t workspace_, manager_;
};

/// The program that made the window, by the number that the display server gives to each.
quint32 clientOf(const X11Connection& x, xcb_window_t window);

/// The windows that still exist, in the given order.
std::vector<PlacedWindow> place(const X11Connection& x, const std::vector<xcb_window_t>& windows);
std::vector<DesktopWindow> describe(const X11Connection& x, const std::vector<PlacedWindow>& windows,
                                    const Desktop& desktop);

/// Whether the window is still the highest one at this place of the desktop, where it was and with the same title.
/// Takes a single round trip.
bool isStillAt(const X11Connection& x, QPoint point, const DesktopWindow& window);

}  // namespace X11WindowFacts
