#include "Platform/FloatingWindow.h"
#include "Platform/Linux/X11/X11EventSource.h"
#include "Platform/Linux/X11/X11Windows.h"

#include <QGuiApplication>
#include <QPlatformSurfaceEvent>
#include <QSurfaceFormat>
#include <QTransform>

#include <utility>
#include <vector>
#include <xcb/shape.h>
#include <xcb/xfixes.h>

namespace {

/// Asks for what a window manager would tell: the order of the windows, and the compositor's coming and going.
void watchDesktop(const X11Connection& x) {
    const quint32 properties = XCB_EVENT_MASK_PROPERTY_CHANGE;
    x.check(xcb_change_window_attributes_checked(x, x.root(), XCB_CW_EVENT_MASK, &properties));
    x.reply(xcb_xfixes_query_version_reply, xcb_xfixes_query_version(x, 5, 0));
    constexpr quint32 ownerChanges = XCB_XFIXES_SELECTION_EVENT_MASK_SET_SELECTION_OWNER |
                                     XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_WINDOW_DESTROY |
                                     XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_CLIENT_CLOSE;
    x.check(xcb_xfixes_select_selection_input_checked(x, x.root(), x.atom("_NET_WM_CM_S0"), ownerChanges));
}

int selectionChange(const X11Connection& x) {
    return xcb_get_extension_data(x, &xcb_xfixes_id)->first_event + XCB_XFIXES_SELECTION_NOTIFY;
}

/// The connection on which the toolkit makes and moves the window: what is asked for on another one could come too
/// early.
xcb_connection_t* toolkitConnection() {
    return qGuiApp->nativeInterface<QNativeInterface::QX11Application>()->connection();
}

}  // namespace

FloatingWindow::FloatingWindow(QWindow& window)
    : window_(window), events_(std::make_unique<X11EventSource>([this](const xcb_generic_event_t& event) {
          const int type = eventType(event);
          if (type == XCB_PROPERTY_NOTIFY) {
              noticePropertyChange(reinterpret_cast<const xcb_property_notify_event_t&>(event).atom);
          } else if (type == selectionChange(events_->connection())) {
              checkCompositor();
          }
      })) {
    window.setFlags(Qt::FramelessWindowHint | Qt::BypassWindowManagerHint);
    QSurfaceFormat format = window.requestedFormat();
    format.setAlphaBufferSize(8);
    window.setFormat(format);
    window.installEventFilter(this);
    watchDesktop(events_->connection());
    blends_ = X11Windows::hasCompositor(events_->connection());
}

FloatingWindow::~FloatingWindow() = default;

bool FloatingWindow::eventFilter(QObject* /*receiver*/, QEvent* event) {
    // Closing takes the window from the display; shown again, it is a new one there.
    if (event->type() == QEvent::PlatformSurface) {
        const auto* const surface = static_cast<QPlatformSurfaceEvent*>(event);
        if (surface->surfaceEventType() == QPlatformSurfaceEvent::SurfaceCreated) applyOutline();
    } else if (event->type() == QEvent::Show) {
        stayAbove();  // others may have been raised meanwhile
    }
    return false;
}

void FloatingWindow::noticePropertyChange(quint32 property) {
    const X11Connection& x = events_->connection();
    if (property == x.atom("_NET_CLIENT_LIST_STACKING") || property == x.atom("_NET_ACTIVE_WINDOW")) stayAbove();
}

void FloatingWindow::checkCompositor() {
    const bool blends = X11Windows::hasCompositor(events_->connection());
    if (std::exchange(blends_, blends) == blends) return;
    applyOutline();
    Q_EMIT blendsChanged();
}

void FloatingWindow::setOutline(const QRegion& outline) {
    outline_ = outline;
    applyOutline();
}

void FloatingWindow::applyOutline() {
    if (!window_.handle() || !outline_) return;
    std::vector<xcb_rectangle_t> parts;
    parts.reserve(static_cast<std::size_t>(outline_->rectCount()));
    const qreal scale = window_.devicePixelRatio();
    for (const QRect& part : QTransform::fromScale(scale, scale).map(*outline_)) {
        parts.push_back({static_cast<qint16>(part.x()), static_cast<qint16>(part.y()),
                         static_cast<quint16>(part.width()), static_cast<quint16>(part.height())});
    }
    auto* const x = toolkitConnection();
    const auto cut = [&](xcb_shape_kind_t kind) {
        xcb_shape_rectangles(x, XCB_SHAPE_SO_SET, kind, XCB_CLIP_ORDERING_YX_BANDED, id(), 0, 0,
                             static_cast<quint32>(parts.size()), parts.data());
    };
    cut(XCB_SHAPE_SK_INPUT);
    if (blends_) {
        xcb_shape_mask(x, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING, id(), 0, 0, XCB_NONE);
    } else {
        cut(XCB_SHAPE_SK_BOUNDING);
    }
    xcb_flush(x);
}

void FloatingWindow::stayAbove() {
    if (!window_.isVisible()) return;
    const X11Connection& x = events_->connection();
    // Not to the very top: menus and lock screens belong there.
    const quint32 place[] = {X11Windows::managedAbove(x, id()), XCB_STACK_MODE_ABOVE};
    if (place[0] == XCB_NONE) return;
    xcb_configure_window(x, id(), XCB_CONFIG_WINDOW_SIBLING | XCB_CONFIG_WINDOW_STACK_MODE, place);
    xcb_flush(x);
}
