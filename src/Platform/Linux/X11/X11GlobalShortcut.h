#pragma once

#include "Platform/GlobalShortcutRegistrar.h"
#include "Platform/Linux/X11/X11EventSource.h"
#include "Platform/Linux/X11/X11Grabs.h"

/// Takes one combination of keys from all other programs. It has a connection of its own, so that several shortcuts
/// never give back each other's keys.
class X11GlobalShortcut final : public GlobalShortcutRegistration {
  public:
    /// Throws X11Error when another program has the combination, and X11ConnectionLost.
    X11GlobalShortcut(xcb_keycode_t key, quint16 modifiers, std::function<void()> onPress);
    ~X11GlobalShortcut() override;

    /// Whether a press with this state of the modifiers goes to such an object. For any thread.
    static bool takes(xcb_keycode_t key, quint16 state);
    /// Tells the object of a press that somebody has watched. While another program has the whole keyboard, as with an
    /// open menu, this is all that comes of it. It has its effect when the menu is closed: what the user writes then
    /// would go there. For any thread.
    static void noteCopy(xcb_keycode_t key, quint16 state, xcb_timestamp_t time);

  private:
    void handle(const xcb_generic_event_t& event);
    void handleCopy(xcb_timestamp_t press);
    void pressOnceKeyboardIsFree();

    const std::pair<xcb_keycode_t, quint16> combination_;
    const std::function<void()> onPress_;
    xcb_timestamp_t released_ = XCB_CURRENT_TIME, pressed_ = XCB_CURRENT_TIME, copied_ = XCB_CURRENT_TIME;
    bool isWaiting_ = false;  ///< for the keyboard
    X11EventSource source_;
    const X11Grabs grabs_;
};
