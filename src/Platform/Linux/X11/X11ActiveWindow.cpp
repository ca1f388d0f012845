#include "Platform/Linux/X11/X11ActiveWindow.h"

#include "Platform/Linux/X11/X11Windows.h"

X11ActiveWindow::X11ActiveWindow()
    : events_([this](const xcb_generic_event_t& event) {
          if (eventType(event) == XCB_DESTROY_NOTIFY) refresh();
          if (eventType(event) != XCB_PROPERTY_NOTIFY) return;
          const auto& x = events_.connection();
          const auto property = reinterpret_cast<const xcb_property_notify_event_t&>(event).atom;
          if (property == x.atom("_NET_ACTIVE_WINDOW") || property == x.atom("_NET_SUPPORTING_WM_CHECK")) refresh();
      }) {
    const auto& x = events_.connection();
    const quint32 propertyChanges = XCB_EVENT_MASK_PROPERTY_CHANGE;
    x.check(xcb_change_window_attributes_checked(x, x.root(), XCB_CW_EVENT_MASK, &propertyChanges));
    refresh();
}

xcb_window_t X11ActiveWindow::current() const {
    return isManaged_ ? window_ : X11Windows::withKeyboardFocus(events_.connection());
}

void X11ActiveWindow::refresh() {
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
}
