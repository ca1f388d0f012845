#include "Platform/Linux/WindowOwners.h"

#include "Platform/Linux/X11/X11Windows.h"

WindowOwners::WindowOwners()
    : events_([this](const xcb_generic_event_t& event) {
          // A window appears before its manager lists it as a program's.
          const bool isListed = eventType(event) == XCB_PROPERTY_NOTIFY &&
                                reinterpret_cast<const xcb_property_notify_event_t&>(event).atom ==
                                    events_.connection().atom("_NET_CLIENT_LIST");
          if (isListed || eventType(event) == XCB_MAP_NOTIFY) refresh();
      }) {
    auto& x = events_.connection();
    const quint32 changes = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
    x.check(xcb_change_window_attributes_checked(x, x.root(), XCB_CW_EVENT_MASK, &changes));
    refresh();
}

std::optional<RunningApplication> WindowOwners::ownerOf(quint32 window) const {
    const std::scoped_lock lock(lock_);
    const auto found = owners_.find(window);
    return found == owners_.end() ? std::nullopt : std::optional(found->second);
}

void WindowOwners::refresh() {
    std::map<quint32, RunningApplication> owners;
    for (const DesktopWindow& window : X11Windows::all(events_.connection())) {
        const auto owner = identities_.identify(window.processIdentifier, window.className);
        owners[window.id] = owner;
        owners[window.topLevelID] = owner;
    }
    const std::scoped_lock lock(lock_);
    owners_.swap(owners);
}
