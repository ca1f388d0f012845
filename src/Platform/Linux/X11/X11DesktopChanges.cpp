#include "Platform/DesktopChanges.h"
#include "Platform/Linux/X11/X11EventSource.h"

DesktopChanges::DesktopChanges()
    : events_(std::make_unique<X11EventSource>([this](const xcb_generic_event_t&) {
          if (!pause_.isActive()) pause_.start();
      })) {
    pause_.setSingleShot(true);
    pause_.setInterval(100);
    connect(&pause_, &QTimer::timeout, this, &DesktopChanges::changed);
    const X11Connection& x = events_->connection();
    const quint32 children = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
    x.check(xcb_change_window_attributes_checked(x, x.root(), XCB_CW_EVENT_MASK, &children));
}

DesktopChanges::~DesktopChanges() = default;
