#include "Platform/Linux/X11/X11DragSource.h"

#include "Platform/Linux/X11/X11InputEvent.h"

#include <xcb/xfixes.h>

X11DragSource::X11DragSource()
    : events_([this](const xcb_generic_event_t& event) {
          const X11Connection& x = events_.connection();
          const auto first = xcb_get_extension_data(x, &xcb_xfixes_id)->first_event;
          if (eventType(event) != first + XCB_XFIXES_SELECTION_NOTIFY) return;
          const auto& change = reinterpret_cast<const xcb_xfixes_selection_notify_event_t&>(event);
          if (change.owner != XCB_NONE) lastBegin_ = monotonicTime(change.timestamp);
      }) {
    const X11Connection& x = events_.connection();
    x.reply(xcb_xfixes_query_version_reply, xcb_xfixes_query_version(x, 5, 0));
    x.check(xcb_xfixes_select_selection_input_checked(x, x.root(), x.atom("XdndSelection"),
                                                      XCB_XFIXES_SELECTION_EVENT_MASK_SET_SELECTION_OWNER));
}

bool X11DragSource::hasCarried(std::chrono::nanoseconds press) {
    events_.catchUp();
    return lastBegin_ > press;
}
