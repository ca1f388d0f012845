#include "Platform/Linux/X11/X11GestureGrab.h"

#include "Core/Files/Posix.h"
#include "Platform/Linux/X11/X11KeyGrab.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr xcb_keycode_t escapeKey = 9;
constexpr quint16 allModifiers = 0xFF;  // Shift, Lock, Control and the five that keyboards define

/// Runs a program that soon goes on in the background. QProcess would first copy this process, which is a large one.
bool run(const QString& program, quint32 argument) {
    QByteArray path = Posix::native(program), number = QByteArray::number(argument);
    char* const command[] = {path.data(), number.data(), nullptr};
    pid_t process = 0;
    if (::posix_spawn(&process, path.constData(), nullptr, nullptr, command, environ) != 0) return false;
    int status = 0;
    return Posix::uninterrupted([&] { return ::waitpid(process, &status, 0); }) == process && status == 0;
}

}  // namespace

X11GestureGrab::X11GestureGrab(Handler handler, const QString& guard)
    : handler_(std::move(handler)),
      events_([this](const xcb_generic_event_t& event) {
          handle(reinterpret_cast<const xcb_button_press_event_t&>(event));
      }),
      signOfLife_(xcb_generate_id(x_)) {
    const auto grab = [this](quint16 modifiers) {
        return xcb_grab_button_checked(
            x_, false, x_.root(),
            XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE | XCB_EVENT_MASK_POINTER_MOTION,
            XCB_GRAB_MODE_SYNC, XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_BUTTON_INDEX_3, modifiers);
    };
    x_.check(grab(XCB_MOD_MASK_CONTROL));
    // Each combination counts on its own: with Caps Lock, Num Lock, Shift … Another program may have some of them.
    for (quint16 modifiers = 0; modifiers <= allModifiers; ++modifiers) {
        if (modifiers & XCB_MOD_MASK_CONTROL) xcb_discard_reply(x_, grab(modifiers).sequence);
    }
    startGuard(guard);
}

void X11GestureGrab::startGuard(const QString& program) const {
    x_.check(xcb_create_window_checked(x_, XCB_COPY_FROM_PARENT, signOfLife_, x_.root(), 0, 0, 1, 1, 0,
                                       XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, 0, nullptr));
    if (!run(program, signOfLife_)) {
        qWarning("Nobody frees the pointer should this program hang: %s can't be started.", qPrintable(program));
    }
}

void X11GestureGrab::showLife() const {
    xcb_change_property(x_, XCB_PROP_MODE_REPLACE, signOfLife_, XCB_ATOM_NOTICE, XCB_ATOM_NOTICE, 32, 0, nullptr);
    xcb_flush(x_);
}

void X11GestureGrab::catchUp() {
    // With the reply has come all that happened before.
    x_.reply(xcb_get_input_focus_reply, xcb_get_input_focus(x_));
    events_.deliver();
}

void X11GestureGrab::handle(const xcb_button_press_event_t& event) {
    const auto type = eventType(reinterpret_cast<const xcb_generic_event_t&>(event));
    const bool isRightButton = event.detail == XCB_BUTTON_INDEX_3;
    if (type == XCB_CLIENT_MESSAGE) {
        showLife();
    } else if (type == XCB_BUTTON_PRESS && isRightButton) {
        answer(event);
    } else if (type == XCB_BUTTON_RELEASE && isRightButton) {
        xcb_ungrab_key(x_, escapeKey, x_.root(), XCB_MOD_MASK_ANY);
        isHeld_ = false;
        handler_(event);
    } else if (isHeld_ && (type == XCB_MOTION_NOTIFY || type == XCB_KEY_PRESS)) {
        handler_(event);  // an Escape right after the release may still arrive here, but means nothing
    }
}

void X11GestureGrab::answer(const xcb_button_press_event_t& press) {
    const bool keeps = isKept(press);
    if (keeps) {
        keptPress_ = press.time;
        isHeld_ = true;
        X11KeyGrab::take(x_, escapeKey);
    }
    xcb_allow_events(x_, keeps ? XCB_ALLOW_ASYNC_POINTER : XCB_ALLOW_REPLAY_POINTER, press.time);
    xcb_flush(x_);
}

/// Whatever happens, there must be an answer.
bool X11GestureGrab::isKept(const xcb_button_press_event_t& press) const {
    try {
        return handler_(press);
    } catch (const std::exception& error) {
        qWarning("A press of the right button was let through: %s", error.what());
        return false;
    }
}
