#include "Platform/Linux/X11/X11CanvasKeyboard.h"

#include "Platform/Linux/X11/X11WindowFacts.h"
#include "Platform/Linux/X11/X11Windows.h"

#include <xcb/composite.h>

X11CanvasKeyboard::X11CanvasKeyboard(X11Connection& x, quint32 otherEvents) : x_(x) {
    const quint32 events = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | otherEvents;
    x.check(xcb_change_window_attributes_checked(x, x.root(), XCB_CW_EVENT_MASK, &events));
    if (!X11Windows::hasCompositor(x)) return;
    x.reply(xcb_composite_query_version_reply, xcb_composite_query_version(x, 0, 4));
    const auto canvas =
        x.reply(xcb_composite_get_overlay_window_reply, xcb_composite_get_overlay_window(x, x.root()))->overlay_win;
    watch(canvas);
    // Otherwise it would cover all windows once the compositor has ended.
    x.check(xcb_composite_release_overlay_window_checked(x, x.root()));
    const auto focus = x.reply(xcb_get_input_focus_reply, xcb_get_input_focus(x))->focus;
    const auto tree = x.replyIfAny(xcb_query_tree_reply, xcb_query_tree(x, focus));
    isTaken_ = tree && tree->parent == canvas;
}

void X11CanvasKeyboard::watch(xcb_window_t canvas) {
    const quint32 events = XCB_EVENT_MASK_FOCUS_CHANGE;
    xcb_change_window_attributes(x_, canvas, XCB_CW_EVENT_MASK, &events);
    isTaken_ = false;
}

bool X11CanvasKeyboard::isChangedBy(const xcb_generic_event_t& event) {
    switch (eventType(event)) {
        case XCB_MAP_NOTIFY: {
            // The display server makes a canvas when a compositor starts.
            const auto opened = reinterpret_cast<const xcb_map_notify_event_t&>(event).window;
            if (X11WindowFacts::clientOf(x_, opened) == X11WindowFacts::clientOf(x_, x_.root())) watch(opened);
            return false;
        }
        case XCB_FOCUS_IN:
        case XCB_FOCUS_OUT:
            if (reinterpret_cast<const xcb_focus_in_event_t&>(event).event == x_.root()) return false;
            // Whoever takes the keyboard for the whole desktop, as for a shortcut, takes it from what is at the
            // pointer.
            if (reinterpret_cast<const xcb_focus_in_event_t&>(event).detail == XCB_NOTIFY_DETAIL_POINTER) return false;
            isTaken_ = eventType(event) == XCB_FOCUS_IN;
            return true;
        default:
            return false;
    }
}
