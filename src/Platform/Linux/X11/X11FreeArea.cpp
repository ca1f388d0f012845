#include "Platform/FreeArea.h"
#include "Platform/Linux/X11/X11Property.h"

#include <QScreen>

#include <algorithm>
#include <vector>

namespace {

/// What one panel keeps for itself at the edges of the whole desktop: left, right, top and bottom.
std::vector<QRect> reservedBy(const std::vector<quint32>& strut, QSize desktop) {
    std::vector<int> value(strut.begin(), strut.end());
    if (value.size() < 4) return {};
    if (value.size() < 12) {
        value.resize(4);
        for (const int length : {desktop.height(), desktop.height(), desktop.width(), desktop.width()}) {
            value.insert(value.end(), {0, length - 1});
        }
    }
    const auto span = [&](std::size_t edge) { return value[5 + 2 * edge] - value[4 + 2 * edge] + 1; };
    return {
        QRect(0, value[4], value[0], span(0)),
        QRect(desktop.width() - value[1], value[6], value[1], span(1)),
        QRect(value[8], 0, span(2), value[2]),
        QRect(value[10], desktop.height() - value[3], span(3), value[3]),
    };
}

}  // namespace

QRect freeArea(const QScreen& screen) {
    const X11Connection& x = X11Connection::forQuestions();
    const auto root = x.reply(xcb_get_geometry_reply, xcb_get_geometry(x, x.root()));
    const qreal scale = screen.devicePixelRatio();
    const QRect whole(screen.geometry().topLeft(), screen.geometry().size() * scale);

    QRect free = whole;
    for (const quint32 window : X11Property::numbers(x, X11Property::askForList(x, x.root(), "_NET_CLIENT_LIST"))) {
        auto strut = X11Property::numbers(x, X11Property::ask(x, window, "_NET_WM_STRUT_PARTIAL"));
        if (strut.empty()) strut = X11Property::numbers(x, X11Property::ask(x, window, "_NET_WM_STRUT"));
        const auto areas = reservedBy(strut, {root->width, root->height});
        for (std::size_t edge = 0; edge < areas.size(); ++edge) {
            const QRect taken = areas[edge] & whole;
            // One that reaches over the whole screen belongs to a panel on the screen behind it.
            const bool isBeside = edge < 2 ? taken.width() == whole.width() : taken.height() == whole.height();
            if (taken.isEmpty() || isBeside) continue;
            if (edge == 0) free.setLeft(std::max(free.left(), taken.right() + 1));
            if (edge == 1) free.setRight(std::min(free.right(), taken.left() - 1));
            if (edge == 2) free.setTop(std::max(free.top(), taken.bottom() + 1));
            if (edge == 3) free.setBottom(std::min(free.bottom(), taken.top() - 1));
        }
    }
    // GNOME's panel is no window. Its window manager tells what is left of each screen.
    const auto areas = X11Property::numbers(x, X11Property::ask(x, x.root(), "_GTK_WORKAREAS_D0"));
    const std::vector<int> value(areas.begin(), areas.end());
    for (std::size_t i = 0; i + 4 <= value.size(); i += 4) {
        const QRect area(value[i], value[i + 1], value[i + 2], value[i + 3]);
        if (area.intersects(whole)) free &= area;
    }
    if (free.isEmpty()) return screen.geometry();
    return {whole.topLeft() + (free.topLeft() - whole.topLeft()) / scale, free.size() / scale};
}
