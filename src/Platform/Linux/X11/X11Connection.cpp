#include "Platform/Linux/X11/X11Connection.h"

#include "Core/Text/AppText.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <poll.h>
#include <string>
#include <sys/eventfd.h>
#include <unistd.h>
#include <unordered_map>

namespace {

QString errorName(quint8 code) {
    static constexpr const char* names[] = {"Success",   "BadRequest", "BadValue",         "BadWindow", "BadPixmap",
                                            "BadAtom",   "BadCursor",  "BadFont",          "BadMatch",  "BadDrawable",
                                            "BadAccess", "BadAlloc",   "BadColor",         "BadGC",     "BadIDChoice",
                                            "BadName",   "BadLength",  "BadImplementation"};
    return code < std::size(names) ? QString::fromLatin1(names[code]) : QStringLiteral("error %1").arg(code);
}

}  // namespace

X11Connection::X11Connection() {
    int number = 0;
    connection_ = xcb_connect(nullptr, &number);
    try {
        requireConnected();
        wakeUp_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
        if (wakeUp_ < 0) throw X11ConnectionLost(QString::fromLocal8Bit(std::strerror(errno)));
    } catch (...) {
        xcb_disconnect(connection_);
        throw;
    }
    auto screens = xcb_setup_roots_iterator(xcb_get_setup(connection_));
    for (; number > 0 && screens.rem > 1; --number) xcb_screen_next(&screens);
    screen_ = screens.data;
}

X11Connection::~X11Connection() {
    xcb_disconnect(connection_);
    close(wakeUp_);
}

void X11Connection::requireConnected() const {
    if (xcb_connection_has_error(connection_)) {
        throw X11ConnectionLost(
            AppText::bilingual(u"与桌面显示的连接不可用。", u"There is no connection to the display."));
    }
}

void X11Connection::fail(xcb_generic_error_t* error) const {
    if (!error) {
        requireConnected();
        throw X11Error(QStringLiteral("The display server gave no answer."), 0);
    }
    const X11Reply<xcb_generic_error_t> owned(error);
    throw X11Error(QStringLiteral("The display server refused request %1.%2: %3.")
                       .arg(error->major_code)
                       .arg(error->minor_code)
                       .arg(errorName(error->error_code)),
                   error->error_code);
}

const X11Connection& X11Connection::forQuestions() {
    static X11Connection connection;
    // Some events are sent to everybody.
    while (connection.pollForQueuedEvent()) continue;
    return connection;
}

xcb_atom_t X11Connection::atom(const char* name) const {
    // They belong to the server, not to the connection.
    static std::mutex lock;
    static std::unordered_map<std::string, xcb_atom_t> atoms;
    {
        const std::scoped_lock reading(lock);
        if (const auto known = atoms.find(name); known != atoms.end()) return known->second;
    }
    // Without the lock: another thread may need it before it lets the server answer this one.
    const auto length = static_cast<uint16_t>(std::strlen(name));
    const xcb_atom_t atom = reply(xcb_intern_atom_reply, xcb_intern_atom(connection_, 0, length, name))->atom;
    const std::scoped_lock writing(lock);
    return atoms[name] = atom;
}

void X11Connection::check(xcb_void_cookie_t cookie) const {
    if (auto* error = xcb_request_check(connection_, cookie)) fail(error);
    requireConnected();
}

X11Event X11Connection::pollForEvent() { return poll(xcb_poll_for_event); }

X11Event X11Connection::pollForQueuedEvent() { return poll(xcb_poll_for_queued_event); }

X11Event X11Connection::poll(xcb_generic_event_t* (*next)(xcb_connection_t*)) {
    while (auto event = X11Event(next(connection_))) {
        if (event->response_type != 0) return event;
    }
    requireConnected();
    return nullptr;
}

X11Event X11Connection::waitForEvent(const std::stop_token& stop, std::chrono::steady_clock::time_point until) {
    using namespace std::chrono;
    const std::stop_callback wakeUp(stop, [this] { eventfd_write(wakeUp_, 1); });
    xcb_flush(connection_);
    while (!stop.stop_requested()) {
        if (auto event = pollForEvent()) return event;
        const auto left = ceil<milliseconds>(until - steady_clock::now()).count();
        if (left <= 0) return nullptr;
        pollfd sources[] = {{xcb_get_file_descriptor(connection_), POLLIN, 0}, {wakeUp_, POLLIN, 0}};
        ::poll(sources, std::size(sources), static_cast<int>(std::min<qint64>(left, 60'000)));
        eventfd_t ignored = 0;
        if (sources[1].revents) eventfd_read(wakeUp_, &ignored);
    }
    return nullptr;
}
