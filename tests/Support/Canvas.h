#pragma once

#include "Platform/Linux/X11/X11Connection.h"

#include <QScopeGuard>

#include <gtest/gtest.h>
#include <xcb/composite.h>

/// The window on which a compositor paints the desktop, with one for what it draws besides.
class Canvas {
  public:
    Canvas() {
        x_.reply(xcb_composite_query_version_reply, xcb_composite_query_version(x_, 0, 4));
        const auto canvas =
            x_.reply(xcb_composite_get_overlay_window_reply, xcb_composite_get_overlay_window(x_, x_.root()));
        xcb_create_window(x_, XCB_COPY_FROM_PARENT, drawing_, canvas->overlay_win, 0, 0, 1, 1, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
        x_.check(xcb_map_window_checked(x_, drawing_));
    }

    /// For that one or for the whole desktop, until the returned object is gone.
    auto takeKeyboard(bool isForDesktop = false) {
        const auto cookie = xcb_grab_keyboard(x_, false, isForDesktop ? x_.root() : drawing_, XCB_CURRENT_TIME,
                                              XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
        EXPECT_EQ(x_.reply(xcb_grab_keyboard_reply, cookie)->status, XCB_GRAB_STATUS_SUCCESS);
        return qScopeGuard([this] { x_.check(xcb_ungrab_keyboard_checked(x_, XCB_CURRENT_TIME)); });
    }
    void focus() {
        x_.check(xcb_set_input_focus_checked(x_, XCB_INPUT_FOCUS_POINTER_ROOT, drawing_, XCB_CURRENT_TIME));
    }

  private:
    X11Connection x_;
    const xcb_window_t drawing_ = xcb_generate_id(x_);
};
