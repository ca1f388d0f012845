#include "Platform/Linux/WindowOwners.h"

#include "Platform/Linux/X11/X11Windows.h"

WindowOwners::WindowOwners() {
    const quint32 changes = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
    x_.check(xcb_change_window_attributes_checked(x_, x_.root(), XCB_CW_EVENT_MASK, &changes));
    refresh();
    thread_ = std::jthread([this](const std::stop_token& stop) { follow(stop); });
}

std::optional<RunningApplication> WindowOwners::ownerOf(quint32 window) const {
    const std::scoped_lock lock(lock_);
    const auto found = owners_.find(window);
    return found == owners_.end() || !found->second.isKnown() ? std::nullopt : std::optional(found->second.application);
}

quint32 WindowOwners::managedWindow(quint32 window) const {
    const std::scoped_lock lock(lock_);
    const auto found = owners_.find(window);
    return found == owners_.end() ? 0 : found->second.managedWindow;
}

bool WindowOwners::Owner::isKnown() const {
    return !closedAt || std::chrono::steady_clock::now() - *closedAt < std::chrono::milliseconds(500);
}

void WindowOwners::follow(const std::stop_token& stop) {
    while (!stop.stop_requested()) {
        try {
            bool hasChanged = false;
            // Windows come and go in dozens of events, which one look answers.
            for (auto event = x_.waitForEvent(stop); event; event = x_.pollForEvent()) {
                hasChanged |= isAboutWindows(*event);
            }
            if (hasChanged) refresh();
        } catch (const X11ConnectionLost&) {
            return;
        } catch (const Error& error) {
            qWarning("The owners of new windows are unknown: %s", error.what());
        }
    }
}

bool WindowOwners::isAboutWindows(const xcb_generic_event_t& event) const {
    if (eventType(event) == XCB_MAP_NOTIFY) {
        // Each picture of the desktop is taken with some windows that are gone before the server answers.
        const auto window = reinterpret_cast<const xcb_map_notify_event_t&>(event).window;
        return x_.replyIfAny(xcb_get_window_attributes_reply, xcb_get_window_attributes(x_, window)) != nullptr;
    }
    // A window appears before its manager lists it as a program's.
    return eventType(event) == XCB_PROPERTY_NOTIFY &&
           reinterpret_cast<const xcb_property_notify_event_t&>(event).atom == x_.atom("_NET_CLIENT_LIST");
}

void WindowOwners::refresh() {
    std::map<quint32, Owner> owners;
    for (const DesktopWindow& window : X11Windows::all(x_)) {
        const Owner owner{identities_.identify(window), window.isManaged ? window.id : 0, std::nullopt};
        owners[window.id] = owner;
        owners[window.topLevelID] = owner;
    }
    const std::scoped_lock lock(lock_);
    for (auto& [window, owner] : owners_) {
        if (!owner.closedAt) owner.closedAt = std::chrono::steady_clock::now();
        if (owner.isKnown()) owners.try_emplace(window, std::move(owner));
    }
    owners_.swap(owners);
}
