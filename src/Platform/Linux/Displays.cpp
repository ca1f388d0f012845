#include "Platform/Displays.h"

#include "Platform/Linux/X11/X11Displays.h"
#include "Platform/Linux/X11/X11EventSource.h"

#include <xcb/randr.h>

Displays::Displays() {
    events_ = std::make_unique<X11EventSource>([this](const xcb_generic_event_t&) {
        auto now = all();
        if (now == last_) return;
        last_ = std::move(now);
        Q_EMIT changed();
    });
    auto& x = events_->connection();
    x.reply(xcb_randr_query_version_reply, xcb_randr_query_version(x, 1, 5));
    x.check(xcb_randr_select_input_checked(
        x, x.root(),
        XCB_RANDR_NOTIFY_MASK_SCREEN_CHANGE | XCB_RANDR_NOTIFY_MASK_CRTC_CHANGE | XCB_RANDR_NOTIFY_MASK_OUTPUT_CHANGE));
    // Monitors that are set up by hand only show in the root window's own notices.
    const quint32 structure = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    x.check(xcb_change_window_attributes_checked(x, x.root(), XCB_CW_EVENT_MASK, &structure));
    last_ = all();
}

Displays::~Displays() = default;

std::vector<DesktopDisplay> Displays::all() const { return x11Displays(X11Connection::forQuestions()); }
