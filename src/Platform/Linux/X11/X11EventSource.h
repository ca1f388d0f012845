#pragma once

#include "Platform/Linux/X11/X11Connection.h"

#include <QObject>
#include <QSocketNotifier>

#include <functional>

/// Delivers the events of its own connection to a function, on the event loop of the thread that created it.
class X11EventSource final : public QObject {
    Q_OBJECT

  public:
    /// Throws X11ConnectionLost when there is no display.
    explicit X11EventSource(std::function<void(const xcb_generic_event_t&)> handler);

    /// For asking for events, and for requests made on the same thread.
    X11Connection& connection() noexcept { return connection_; }
    const X11Connection& connection() const noexcept { return connection_; }

    /// Hands over at once what has arrived; the event loop does so by itself.
    void deliver();
    /// Hands over all that has happened until now.
    void catchUp();

  Q_SIGNALS:
    /// The display has gone; emitted once, and no event follows.
    void connectionLost();

  private:
    void deliver(X11Event (X11Connection::*next)());

    X11Connection connection_;
    std::function<void(const xcb_generic_event_t&)> handler_;
    QSocketNotifier readable_;
};
