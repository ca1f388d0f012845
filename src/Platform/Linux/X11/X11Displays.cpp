#include "Platform/Linux/X11/X11Displays.h"

#include "Platform/Linux/X11/X11Connection.h"

#include <algorithm>
#include <xcb/randr.h>

namespace {

/// The monitor's output; one that was set up by hand may have none, and goes by its name, apart from all outputs.
quint32 displayID(const xcb_randr_monitor_info_t& monitor) {
    constexpr quint32 noResource = 0x8000'0000;
    return monitor.nOutput > 0 ? *xcb_randr_monitor_info_outputs(&monitor) : noResource | monitor.name;
}

}  // namespace

std::vector<DesktopDisplay> x11Displays(const X11Connection& x) {
    const auto reply = x.reply(xcb_randr_get_monitors_reply, xcb_randr_get_monitors(x, x.root(), true));
    std::vector<DesktopDisplay> displays;
    for (auto monitors = xcb_randr_get_monitors_monitors_iterator(reply.get()); monitors.rem > 0;
         xcb_randr_monitor_info_next(&monitors)) {
        const auto& monitor = *monitors.data;
        const DesktopDisplay display{displayID(monitor), QRect(monitor.x, monitor.y, monitor.width, monitor.height)};
        displays.insert(monitor.primary ? displays.begin() : displays.end(), display);
    }
    return displays;
}
