#include "Platform/Linux/X11/X11EventSource.h"

#include <QAbstractEventDispatcher>

X11EventSource::X11EventSource(std::function<void(const xcb_generic_event_t&)> handler)
    : handler_(std::move(handler)), readable_(xcb_get_file_descriptor(connection_), QSocketNotifier::Read) {
    connect(&readable_, &QSocketNotifier::activated, this, [this] { deliver(); });
    // A reply that was waited for may have brought events along; the socket then stays silent about them.
    connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this,
            [this] { deliver(&X11Connection::pollForQueuedEvent); });
}

void X11EventSource::deliver() { deliver(&X11Connection::pollForEvent); }

void X11EventSource::catchUp() {
    // With the reply has come all that happened before.
    connection_.reply(xcb_get_input_focus_reply, xcb_get_input_focus(connection_));
    deliver();
}

void X11EventSource::deliver(X11Event (X11Connection::*next)()) {
    if (!readable_.isEnabled()) return;
    try {
        while (const auto event = (connection_.*next)()) handler_(*event);
        xcb_flush(connection_);
    } catch (const X11ConnectionLost&) {
        readable_.setEnabled(false);
        Q_EMIT connectionLost();
    } catch (const Error& error) {
        qWarning("An event of the display was passed over: %s", error.what());
    }
}
