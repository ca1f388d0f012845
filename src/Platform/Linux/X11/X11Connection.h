#pragma once

#include "Core/Error.h"

#include <chrono>
#include <cstdlib>
#include <memory>
#include <stop_token>
#include <xcb/xcb.h>

/// The X server refused a request.
class X11Error final : public InternalError {
  public:
    X11Error(const QString& detail, quint8 code) : InternalError(detail), code_(code) {}

    /// The protocol's number: XCB_WINDOW when a window is gone, XCB_ACCESS when another program holds a grab.
    quint8 code() const noexcept { return code_; }

  private:
    quint8 code_;
};

/// There is no display, or it went away. Every later call on the same connection fails with this too.
class X11ConnectionLost final : public Error {
  public:
    using Error::Error;
};

struct X11Free {
    void operator()(void* memory) const noexcept { std::free(memory); }
};
template <typename Reply>
using X11Reply = std::unique_ptr<Reply, X11Free>;
using X11Event = X11Reply<xcb_generic_event_t>;

/// One connection to the display, closed with the object.
///
/// Whoever wants events, grabs the server or makes windows has a connection of its own; for single questions there is
/// forQuestions(). Requests may be made from any thread; events are taken by one thread only, since whoever waits for a
/// reply also reads the events that arrive before it. On an event loop that is X11EventSource's work, elsewhere
/// waitForEvent's.
///
/// The object stands for its xcb_connection_t in all xcb calls:
///
///     auto geometry = x.reply(xcb_get_geometry_reply, xcb_get_geometry(x, window));
///
/// To save round trips, send several requests before fetching the first reply, and then fetch them all.
class X11Connection {
  public:
    /// Connects to the display that the environment names. Throws X11ConnectionLost when there is none.
    X11Connection();
    ~X11Connection();
    X11Connection(const X11Connection&) = delete;
    X11Connection& operator=(const X11Connection&) = delete;

    /// The one that all share who only ask something now and then: connecting takes longer than most answers. Throws
    /// X11ConnectionLost when there is no display.
    static const X11Connection& forQuestions();

    operator xcb_connection_t*() const noexcept { return connection_; }
    const xcb_screen_t& screen() const noexcept { return *screen_; }
    xcb_window_t root() const noexcept { return screen_->root; }

    /// The atom of this name; asked for once in the life of the program.
    xcb_atom_t atom(const char* name) const;

    /// The reply to a request. Throws X11Error when the server refused it.
    template <typename Reply, typename Cookie>
    X11Reply<Reply> reply(Reply* (*fetch)(xcb_connection_t*, Cookie, xcb_generic_error_t**), Cookie cookie) const {
        xcb_generic_error_t* error = nullptr;
        X11Reply<Reply> answer(fetch(connection_, cookie, &error));
        if (!answer) fail(error);
        return answer;
    }

    /// The reply, or nothing when the server refused: any window of another program may be gone by now.
    template <typename Reply, typename Cookie>
    X11Reply<Reply> replyIfAny(Reply* (*fetch)(xcb_connection_t*, Cookie, xcb_generic_error_t**), Cookie cookie) const {
        xcb_generic_error_t* error = nullptr;
        X11Reply<Reply> answer(fetch(connection_, cookie, &error));
        if (!answer && !error) fail(nullptr);
        std::free(error);
        return answer;
    }

    /// Waits until the server has carried out a request made with one of xcb's `…_checked` calls. Throws X11Error.
    void check(xcb_void_cookie_t cookie) const;

    /// The next event that has arrived, or nothing. Failures of requests that nobody checked are dropped.
    X11Event pollForEvent();
    /// The same for the events that came along with replies: costs nothing when there are none.
    X11Event pollForQueuedEvent();
    /// The next event; nothing once a stop is asked for or the time is over.
    X11Event waitForEvent(const std::stop_token& stop,
                          std::chrono::steady_clock::time_point until = std::chrono::steady_clock::time_point::max());

  private:
    X11Event poll(xcb_generic_event_t* (*next)(xcb_connection_t*));
    void requireConnected() const;
    [[noreturn]] void fail(xcb_generic_error_t* error) const;

    xcb_connection_t* connection_;
    const xcb_screen_t* screen_ = nullptr;
    int wakeUp_ = -1;
};

/// The event's number without the mark of events that another program sent.
inline quint8 eventType(const xcb_generic_event_t& event) { return event.response_type & 0x7f; }
