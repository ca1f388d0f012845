#pragma once

#include "Platform/Linux/X11/X11EventSource.h"

#include <functional>
#include <optional>

/// Gets the presses of the right button with Control before any program does, and keeps those that it is told to keep.
///
/// From such a press until the answer the server holds back what the pointer does on the whole desktop, without a time
/// limit. So the object lives on a thread that does nothing else for long. The server lets go when the process ends,
/// and when it was stopped or hangs: a helper program then has the connection closed. The keyboard is never held back.
class X11GestureGrab {
  public:
    /// Called for the press, and when it was kept for all until the release: the pointer's way, Escape, other buttons.
    /// Only the answer for the press counts.
    using Handler = std::function<bool(const xcb_button_press_event_t&)>;

    /// `guard` is the path of that program, brivanta-free-pointer. Throws an X11Error when another program has taken
    /// Control + right-click for itself.
    X11GestureGrab(Handler handler, const QString& guard);

    /// Answers all presses until now.
    void catchUp();
    /// Calls the function when the display has gone, or the helper program had to step in.
    void whenLost(std::function<void()> function) {
        QObject::connect(&events_, &X11EventSource::connectionLost, &events_, std::move(function));
    }

    /// The server's time of the last press that was kept.
    std::optional<xcb_timestamp_t> keptPress() const { return keptPress_; }

  private:
    void handle(const xcb_button_press_event_t& event);
    void startGuard(const QString& program) const;
    void showLife() const;
    void answer(const xcb_button_press_event_t& press);
    bool isKept(const xcb_button_press_event_t& press) const;

    const Handler handler_;
    X11EventSource events_;
    X11Connection& x_ = events_.connection();
    const xcb_window_t signOfLife_;  ///< never seen; the helper program looks at its properties
    std::optional<xcb_timestamp_t> keptPress_;
    bool isHeld_ = false;  ///< from that press to its release
};
