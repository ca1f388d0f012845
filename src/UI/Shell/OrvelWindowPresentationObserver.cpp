#include "UI/Shell/OrvelWindowPresentationObserver.h"

#include "Platform/WindowActivation.h"

#include <utility>

void OrvelWindowPresentationObserver::setTarget(QWindow* window) {
    if (window_ == window) return;
    if (window_) window_->disconnect(this);
    window_ = window;
    if (window) {
        connect(window, &QWindow::visibilityChanged, this, &OrvelWindowPresentationObserver::look);
        connect(window, &QObject::destroyed, this, &OrvelWindowPresentationObserver::look);
    }
    look();
    Q_EMIT targetChanged();
}

void OrvelWindowPresentationObserver::look() {
    const bool isOpen = window_ && window_->isVisible();
    if (isOpen && !desktop_) {
        desktop_ = std::make_unique<DesktopChanges>();
        connect(desktop_.get(), &DesktopChanges::changed, this, &OrvelWindowPresentationObserver::look);
    }
    const bool isPresented = isOpen && isInSight(*window_);
    if (std::exchange(isPresented_, isPresented) != isPresented) Q_EMIT isPresentedChanged();
}
