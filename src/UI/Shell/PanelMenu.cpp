#include "UI/Shell/PanelMenu.h"

#include "Platform/SelfCaptureExclusion.h"
#include "Platform/SessionLock.h"

using namespace std::chrono_literals;

PanelMenu::PanelMenu() {
    looks_.setInterval(50ms);
    connect(&looks_, &QTimer::timeout, this, &PanelMenu::look);
}

void PanelMenu::open() {
    openedAt_ = clock_.monotonic();
    // GNOME's panel comes back with the unlocked desktop, and asks for all menus without showing one.
    if (SessionLock::covers(openedAt_)) return;
    SelfCaptureExclusion::panelUseHasBegun(openedAt_);
    if (!applications_) applications_ = std::make_unique<RunningApplications>();
    others_.clear();
    for (const DesktopWindow& window : applications_->windows()) {
        if (window.isOnScreen) others_.insert(window.id);
    }
    window_ = 0;
    looks_.start();
}

void PanelMenu::close() {
    looks_.stop();
    SelfCaptureExclusion::panelUseHasEnded(clock_.monotonic());
}

void PanelMenu::noteClick() {
    if (looks_.isActive()) return;
    SelfCaptureExclusion::panelUseHasBegun(clock_.monotonic());
    close();
}

void PanelMenu::look() {
    if (window_) {
        const auto window = applications_->window(window_);
        if (!window || !window->isOnScreen) close();
        return;
    }
    constexpr int lowestMenu = 100;  // the panel may show a hint as well
    for (const DesktopWindow& window : applications_->windows()) {
        const bool isMenu = !window.isManaged && window.isOnScreen && window.frame.height() >= lowestMenu;
        if (isMenu && !others_.contains(window.id)) window_ = window.id;
    }
    // Panels also ask for a menu that they don't show, as when this application starts. Where it has no window, it
    // takes the keyboard, so that nothing that is clicked there is recorded anyway.
    constexpr auto longestWithoutWindow = 1s;
    if (!window_ && clock_.monotonic() > openedAt_ + longestWithoutWindow) close();
}
