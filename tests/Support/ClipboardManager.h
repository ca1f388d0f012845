#pragma once

#include "Platform/Linux/X11/X11Connection.h"
#include "Platform/Linux/X11/X11Property.h"
#include "Platform/Linux/X11/X11SelectionNotice.h"

#include <array>
#include <future>
#include <thread>

/// Keeps what a program has copied when the program asks for that as it ends, like the one of Xfce.
class ClipboardManager {
  public:
    ClipboardManager() {
        xcb_create_window(x_, XCB_COPY_FROM_PARENT, window_, x_.root(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                          XCB_COPY_FROM_PARENT, 0, nullptr);
        xcb_set_selection_owner(x_, window_, x_.atom("CLIPBOARD_MANAGER"), XCB_CURRENT_TIME);
        x_.reply(xcb_get_input_focus_reply, xcb_get_input_focus(x_));
        thread_ = std::jthread([this](const std::stop_token& stop) {
            while (const X11Event event = x_.waitForEvent(stop)) handle(*event);
        });
    }

    /// What it was given; nothing when nobody asked.
    std::optional<QString> keptText() {
        thread_.request_stop();
        thread_.join();
        return text_;
    }

  private:
    void handle(const xcb_generic_event_t& event) {
        if (eventType(event) == XCB_SELECTION_REQUEST) {
            program_ = reinterpret_cast<const xcb_selection_request_event_t&>(event);
            const std::array forms{x_.atom("image/png"), x_.atom("PICTURE"), x_.atom("UTF8_STRING"), x_.atom("TEXT")};
            const xcb_atom_t all = x_.atom("MULTIPLE");
            xcb_change_property(x_, XCB_PROP_MODE_REPLACE, window_, all, x_.atom("ATOM_PAIR"), 32, forms.size(),
                                forms.data());
            xcb_convert_selection(x_, window_, x_.atom("CLIPBOARD"), all, all, program_.time);
        } else if (eventType(event) == XCB_SELECTION_NOTIFY) {
            text_ = X11Property::text(
                x_, xcb_get_property(x_, false, window_, x_.atom("TEXT"), x_.atom("UTF8_STRING"), 0, 1 << 20));
            sendSelectionNotice(x_, {.time = program_.time,
                                     .requestor = program_.requestor,
                                     .selection = program_.selection,
                                     .target = program_.target,
                                     .property = XCB_NONE});
        }
        xcb_flush(x_);
    }

    X11Connection x_;
    const xcb_window_t window_ = xcb_generate_id(x_);
    xcb_selection_request_event_t program_{};
    std::optional<QString> text_;
    std::jthread thread_;
};
