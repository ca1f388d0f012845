#include "Platform/Linux/X11/X11ActiveWindow.h"

#include "Platform/Linux/X11/X11InputEvent.h"
#include "Platform/Linux/X11/X11Windows.h"

#include <algorithm>
#include <ranges>

namespace {

std::chrono::nanoseconds now() { return std::chrono::steady_clock::now().time_since_epoch(); }

}  // namespace

X11ActiveWindow::X11ActiveWindow()
    : events_([this](const xcb_generic_event_t& event) {
          if (eventType(event) == XCB_DESTROY_NOTIFY) refresh(now());
          if (eventType(event) != XCB_PROPERTY_NOTIFY) return;
          const auto& x = events_.connection();
          const auto& change = reinterpret_cast<const xcb_property_notify_event_t&>(event);
          if (change.atom == x.atom("_NET_ACTIVE_WINDOW") || change.atom == x.atom("_NET_SUPPORTING_WM_CHECK")) {
              refresh(monotonicTime(change.time));
          }
      }) {
    const auto& x = events_.connection();
    const quint32 propertyChanges = XCB_EVENT_MASK_PROPERTY_CHANGE;
    x.check(xcb_change_window_attributes_checked(x, x.root(), XCB_CW_EVENT_MASK, &propertyChanges));
    refresh(now());
}

xcb_window_t X11ActiveWindow::current() const {
    return isManaged_ ? window_ : X11Windows::withKeyboardFocus(events_.connection());
}

xcb_window_t X11ActiveWindow::at(std::chrono::nanoseconds time) {
    events_.catchUp();
    if (!isManaged_) return current();
    const auto latestFirst = turns_ | std::views::reverse;
    const auto turn = std::ranges::find_if(latestFirst, [&](const Turn& one) { return one.since < time; });
    return turn == latestFirst.end() ? turns_.front().window : turn->window;
}

void X11ActiveWindow::refresh(std::chrono::nanoseconds time) {
    const auto& x = events_.connection();
    isManaged_ = X11Windows::hasManager(x);
    window_ = X11Windows::active(x);
    try {
        // Some window managers go on naming a window that has closed.
        const quint32 end = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
        x.check(xcb_change_window_attributes_checked(x, window_, XCB_CW_EVENT_MASK, &end));
    } catch (const X11Error&) {
        window_ = XCB_NONE;
    }
    if (!turns_.empty() && turns_.back().window == window_) return;
    turns_.push_back({time, window_});
    constexpr std::size_t most = 10;
    if (turns_.size() > most) turns_.pop_front();
}
