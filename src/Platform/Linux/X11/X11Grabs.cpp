#include "Platform/Linux/X11/X11Grabs.h"

X11Grabs::X11Grabs(const X11Connection& x) : x_(x), neverShown_(xcb_generate_id(x)) {
    xcb_create_window(x, XCB_COPY_FROM_PARENT, neverShown_, x.root(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, 0, nullptr);
}

bool X11Grabs::isKeyboardTaken() const {
    const auto question =
        xcb_grab_keyboard(x_, false, neverShown_, XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
    return x_.reply(xcb_grab_keyboard_reply, question)->status == XCB_GRAB_STATUS_ALREADY_GRABBED;
}

bool X11Grabs::isPointerTaken() const {
    const auto question = xcb_grab_pointer(x_, false, neverShown_, 0, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC,
                                           XCB_NONE, XCB_NONE, XCB_CURRENT_TIME);
    return x_.reply(xcb_grab_pointer_reply, question)->status == XCB_GRAB_STATUS_ALREADY_GRABBED;
}
