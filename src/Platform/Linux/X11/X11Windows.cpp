#include "Platform/Linux/X11/X11Windows.h"

#include "Platform/Linux/X11/X11Property.h"

#include <QStringList>

#include <algorithm>
#include <limits>
#include <map>
#include <set>
#include <xcb/res.h>

namespace {

/// Every window's identifier starts with that of the program that made it.
quint32 clientOf(const X11Connection& x, xcb_window_t window) { return window & ~xcb_get_setup(x)->resource_id_mask; }

/// A window and the child of the root that it lies in: the window manager's frame, or the window itself.
struct PlacedWindow {
    xcb_window_t id, topLevelID;
};

/// The process behind each client. The display server takes it from the connection itself; _NET_WM_PID is only
/// what a program says.
std::map<quint32, qint32> processes(const X11Connection& x, const std::vector<PlacedWindow>& windows) {
    std::set<quint32> clients;
    for (const auto& window : windows) clients.insert(clientOf(x, window.id));
    std::vector<xcb_res_client_id_spec_t> questions;
    questions.reserve(clients.size());
    for (const auto client : clients) questions.push_back({client, XCB_RES_CLIENT_ID_MASK_LOCAL_CLIENT_PID});
    const auto reply = x.reply(xcb_res_query_client_ids_reply,
                               xcb_res_query_client_ids(x, static_cast<quint32>(questions.size()), questions.data()));
    std::map<quint32, qint32> result;
    for (auto ids = xcb_res_query_client_ids_ids_iterator(reply.get()); ids.rem > 0;
         xcb_res_client_id_value_next(&ids)) {
        if (xcb_res_client_id_value_value_length(ids.data) < 1) continue;
        result[ids.data->spec.client] = static_cast<qint32>(*xcb_res_client_id_value_value(ids.data));
    }
    return result;
}

xcb_window_t firstNumber(const X11Connection& x, xcb_window_t window, const char* property) {
    const auto numbers = X11Property::numbers(x, X11Property::ask(x, window, property));
    return numbers.empty() ? XCB_NONE : numbers.front();
}

/// The window by which a living window manager shows itself.
xcb_window_t windowManager(const X11Connection& x) {
    const auto window = firstNumber(x, x.root(), "_NET_SUPPORTING_WM_CHECK");
    // Without this second look a manager that has ended would seem alive.
    return window && firstNumber(x, window, "_NET_SUPPORTING_WM_CHECK") == window ? window : XCB_NONE;
}

/// A window of the program that blends the desktop's windows.
xcb_window_t compositorOf(const X11Connection& x) {
    const auto cookie = xcb_get_selection_owner(x, x.atom("_NET_WM_CM_S0"));
    return x.reply(xcb_get_selection_owner_reply, cookie)->owner;
}

/// The windows that still exist, in the given order.
std::vector<PlacedWindow> place(const X11Connection& x, const std::vector<xcb_window_t>& windows) {
    std::vector<PlacedWindow> result;
    result.reserve(windows.size());
    for (const auto window : windows) result.push_back({window, window});
    // All climb by one step at a time, which costs one round trip.
    for (bool isClimbing = !result.empty(); isClimbing;) {
        isClimbing = false;
        std::vector<xcb_query_tree_cookie_t> cookies;
        cookies.reserve(result.size());
        for (const auto& window : result) cookies.push_back(xcb_query_tree(x, window.topLevelID));
        for (std::size_t i = 0; i < result.size(); ++i) {
            const auto tree = x.replyIfAny(xcb_query_tree_reply, cookies[i]);
            if (tree && tree->parent == x.root()) continue;
            result[i].topLevelID = tree ? tree->parent : XCB_NONE;
            isClimbing = true;
        }
        std::erase_if(result, [](const PlacedWindow& window) { return window.topLevelID == XCB_NONE; });
    }
    return result;
}

/// The managed windows by what the desktop shows of them.
std::map<xcb_window_t, xcb_window_t> byTopLevel(const X11Connection& x, const std::vector<xcb_window_t>& managed) {
    std::map<xcb_window_t, xcb_window_t> result;
    for (const auto& window : place(x, managed)) result[window.topLevelID] = window.id;
    return result;
}

QMargins margins(const std::vector<quint32>& extents) {
    if (extents.size() != 4) return {};
    constexpr quint32 widest = std::numeric_limits<qint16>::max();  // no window is larger
    const auto side = [&](int i) { return static_cast<int>(std::min(extents[static_cast<std::size_t>(i)], widest)); };
    return {side(0), side(2), side(1), side(3)};
}

/// What decides whether a window can be seen.
struct Desktop {
    explicit Desktop(const X11Connection& x) {
        const auto managedCookie = X11Property::askForList(x, x.root(), "_NET_CLIENT_LIST");
        const auto compositorCookie = xcb_get_selection_owner(x, x.atom("_NET_WM_CM_S0"));
        const auto areaCookie = xcb_get_geometry(x, x.root());
        managed = X11Property::numbers(x, managedCookie);
        compositor = x.reply(xcb_get_selection_owner_reply, compositorCookie)->owner;
        const auto root = x.reply(xcb_get_geometry_reply, areaCookie);
        area = QRect(0, 0, root->width, root->height);
    }

    std::vector<xcb_window_t> managed;
    xcb_window_t compositor = XCB_NONE;
    QRect area;
};

/// The questions about one window, all under way at once.
class WindowQuestions {
  public:
    WindowQuestions(const X11Connection& x, const PlacedWindow& window)
        : window_(window),
          geometry_(xcb_get_geometry(x, window.id)),
          topLevelGeometry_(xcb_get_geometry(x, window.topLevelID)),
          origin_(xcb_translate_coordinates(x, window.id, x.root(), 0, 0)),
          attributes_(xcb_get_window_attributes(x, window.topLevelID)),
          name_(X11Property::ask(x, window.id, "_NET_WM_NAME")),
          oldName_(X11Property::ask(x, window.id, "WM_NAME")),
          class_(X11Property::ask(x, window.id, "WM_CLASS")),
          decorations_(X11Property::ask(x, window.id, "_NET_FRAME_EXTENTS")),
          shadow_(X11Property::ask(x, window.id, "_GTK_FRAME_EXTENTS")) {}

    /// Everything but the process; nothing when the window is gone.
    std::optional<DesktopWindow> answer(const X11Connection& x, const Desktop& desktop) const {
        const auto geometry = x.replyIfAny(xcb_get_geometry_reply, geometry_);
        const auto origin = x.replyIfAny(xcb_translate_coordinates_reply, origin_);
        const auto attributes = x.replyIfAny(xcb_get_window_attributes_reply, attributes_);
        const auto topLevel = x.replyIfAny(xcb_get_geometry_reply, topLevelGeometry_);
        const auto name = X11Property::text(x, name_);
        const auto oldName = X11Property::text(x, oldName_);
        // Two texts, each ended by a null: the name of this instance and the class
        const QStringList classes = X11Property::text(x, class_).value_or(QString()).split(QChar(0));
        const auto decorations = X11Property::numbers(x, decorations_);
        const auto shadow = X11Property::numbers(x, shadow_);
        if (!geometry || !origin || !attributes || !topLevel) return std::nullopt;

        DesktopWindow window;
        window.id = window_.id;
        window.topLevelID = window_.topLevelID;
        window.instanceName = classes.value(0);
        window.className = classes.value(1).isEmpty() ? classes.value(0) : classes.value(1);
        window.title = name.value_or(oldName.value_or(QString()));
        const int borders = 2 * topLevel->border_width;
        window.paintedArea = QRect(topLevel->x, topLevel->y, topLevel->width + borders, topLevel->height + borders);
        const QRect frame = QRect(origin->dst_x, origin->dst_y, geometry->width, geometry->height) +
                            margins(decorations) - margins(shadow);
        // Programs may say anything of their shadows.
        window.frame = frame.intersects(window.paintedArea) ? frame & window.paintedArea : window.paintedArea;
        window.isManaged = std::ranges::count(desktop.managed, window_.id) > 0;
        window.isOnScreen = attributes->map_state == XCB_MAP_STATE_VIEWABLE &&
                            attributes->_class == XCB_WINDOW_CLASS_INPUT_OUTPUT &&
                            window.paintedArea.intersects(desktop.area);
        return window;
    }

  private:
    PlacedWindow window_;
    xcb_get_geometry_cookie_t geometry_, topLevelGeometry_;
    xcb_translate_coordinates_cookie_t origin_;
    xcb_get_window_attributes_cookie_t attributes_;
    xcb_get_property_cookie_t name_, oldName_, class_, decorations_, shadow_;
};

std::vector<DesktopWindow> describe(const X11Connection& x, const std::vector<PlacedWindow>& windows,
                                    const Desktop& desktop) {
    std::vector<WindowQuestions> questions;
    questions.reserve(windows.size());
    for (const auto& window : windows) questions.emplace_back(x, window);
    const auto pids = processes(x, windows);
    std::vector<DesktopWindow> result;
    for (const auto& question : questions) {
        auto window = question.answer(x, desktop);
        if (!window) continue;
        if (const auto process = pids.find(clientOf(x, window->id)); process != pids.end()) {
            window->processIdentifier = process->second;
        }
        result.push_back(std::move(*window));
    }
    return result;
}

/// Some compositors keep the windows that they hide, and put them beneath an invisible pane of their own that is as
/// large as the desktop. Nobody else can make such a pane.
xcb_window_t paneAboveHidden(const X11Connection& x, const std::vector<PlacedWindow>& windows, const Desktop& desktop) {
    if (desktop.compositor == XCB_NONE) return XCB_NONE;
    struct Question {
        xcb_window_t window;
        xcb_get_window_attributes_cookie_t attributes;
        xcb_get_geometry_cookie_t geometry;
    };
    std::vector<Question> questions;
    for (const auto& [id, topLevelID] : windows) {
        if (clientOf(x, topLevelID) != clientOf(x, desktop.compositor)) continue;
        questions.push_back({topLevelID, xcb_get_window_attributes(x, topLevelID), xcb_get_geometry(x, topLevelID)});
    }
    xcb_window_t pane = XCB_NONE;
    for (const auto& question : questions) {
        const auto attributes = x.replyIfAny(xcb_get_window_attributes_reply, question.attributes);
        const auto geometry = x.replyIfAny(xcb_get_geometry_reply, question.geometry);
        if (!attributes || !geometry || attributes->_class != XCB_WINDOW_CLASS_INPUT_ONLY) continue;
        const QRect area(geometry->x, geometry->y, geometry->width, geometry->height);
        if (attributes->map_state == XCB_MAP_STATE_VIEWABLE && area.contains(desktop.area)) pane = question.window;
    }
    return pane;
}

}  // namespace

namespace X11Windows {

std::vector<DesktopWindow> describe(const X11Connection& x, const std::vector<xcb_window_t>& windows) {
    return ::describe(x, place(x, windows), Desktop(x));
}

bool canBeToldApart(const X11Connection& x) {
    const auto root = x.reply(xcb_get_window_attributes_reply, xcb_get_window_attributes(x, x.root()));
    const bool isManaged = root->all_event_masks & XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT;
    return !isManaged || windowManager(x);
}

bool hasManager(const X11Connection& x) { return windowManager(x) != XCB_NONE; }

bool hasCompositor(const X11Connection& x) { return compositorOf(x) != XCB_NONE; }

bool showMiniatures(const X11Connection& x, const std::vector<DesktopWindow>& windows) {
    const auto compositor = compositorOf(x);
    return compositor != XCB_NONE && std::ranges::any_of(windows, [&](const DesktopWindow& window) {
               return window.isOnScreen && !window.isManaged && clientOf(x, window.id) == clientOf(x, compositor);
           });
}

std::vector<DesktopWindow> all(const X11Connection& x) {
    const Desktop desktop(x);
    const auto managed = byTopLevel(x, desktop.managed);
    const auto tree = x.reply(xcb_query_tree_reply, xcb_query_tree(x, x.root()));
    const auto* const backmost = xcb_query_tree_children(tree.get());
    std::vector<PlacedWindow> windows;
    for (int i = xcb_query_tree_children_length(tree.get()) - 1; i >= 0; --i) {
        const auto topLevel = backmost[i];
        // The display server has a few of its own, such as the canvas on which a compositor paints all others.
        if (clientOf(x, topLevel) == clientOf(x, x.root())) continue;
        const auto inside = managed.find(topLevel);
        windows.push_back({inside == managed.end() ? topLevel : inside->second, topLevel});
    }
    auto result = ::describe(x, windows, desktop);
    auto hidden = std::ranges::find(result, paneAboveHidden(x, windows, desktop), &DesktopWindow::topLevelID);
    // Others put such a pane in front of all windows, beneath a menu. Those are still seen.
    if (std::ranges::none_of(result.begin(), hidden, &DesktopWindow::isManaged)) hidden = result.end();
    for (; hidden != result.end(); ++hidden) hidden->isOnScreen = false;
    // Programs keep many windows that are never meant to be seen.
    std::erase_if(result, [](const DesktopWindow& window) { return !window.isOnScreen && !window.isManaged; });
    return result;
}

xcb_window_t withKeyboardFocus(const X11Connection& x) {
    auto window = x.reply(xcb_get_input_focus_reply, xcb_get_input_focus(x))->focus;
    if (window == XCB_INPUT_FOCUS_POINTER_ROOT) {
        const auto pointer = x.reply(xcb_query_pointer_reply, xcb_query_pointer(x, x.root()));
        return at(x, {pointer->root_x, pointer->root_y});
    }
    // The focus may be on a part of the program's window; the outermost window of the same program is meant.
    while (window != XCB_NONE) {
        const auto tree = x.replyIfAny(xcb_query_tree_reply, xcb_query_tree(x, window));
        if (!tree) return XCB_NONE;
        if (clientOf(x, tree->parent) != clientOf(x, window)) break;
        window = tree->parent;
    }
    return window;
}

xcb_window_t active(const X11Connection& x) {
    return windowManager(x) ? firstNumber(x, x.root(), "_NET_ACTIVE_WINDOW") : withKeyboardFocus(x);
}

xcb_window_t topLevelAt(const X11Connection& x, QPoint point) {
    const auto cookie = xcb_translate_coordinates(x, x.root(), x.root(), static_cast<qint16>(point.x()),
                                                  static_cast<qint16>(point.y()));
    return x.reply(xcb_translate_coordinates_reply, cookie)->child;
}

xcb_window_t at(const X11Connection& x, QPoint point) {
    const auto topLevel = topLevelAt(x, point);
    const auto managed = byTopLevel(x, Desktop(x).managed);
    const auto inside = managed.find(topLevel);
    return inside == managed.end() ? topLevel : inside->second;
}

xcb_window_t managedAbove(const X11Connection& x, xcb_window_t window) {
    const auto managed = byTopLevel(x, Desktop(x).managed);
    const auto tree = x.reply(xcb_query_tree_reply, xcb_query_tree(x, x.root()));
    const auto* const backmost = xcb_query_tree_children(tree.get());
    for (int i = xcb_query_tree_children_length(tree.get()) - 1; i >= 0 && backmost[i] != window; --i) {
        if (managed.contains(backmost[i])) return backmost[i];
    }
    return XCB_NONE;
}

void activate(const X11Connection& x, xcb_window_t window) {
    constexpr quint32 byTheUser = 2;  // what a task bar says; window managers may ignore programs that push forward
    xcb_client_message_event_t message{};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    message.window = window;
    message.type = x.atom("_NET_ACTIVE_WINDOW");
    message.data.data32[0] = byTheUser;
    xcb_send_event(x, false, x.root(), XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   reinterpret_cast<const char*>(&message));
    xcb_flush(x);
}

}  // namespace X11Windows
