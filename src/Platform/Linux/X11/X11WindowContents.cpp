#include "Platform/Linux/X11/X11WindowContents.h"

#include "Platform/Linux/X11/X11Property.h"
#include "Platform/Linux/X11/X11ServerGrab.h"
#include "Platform/Linux/X11/X11Windows.h"

#include <QRegion>
#include <QScopeGuard>

#include <algorithm>
#include <ranges>
#include <span>
#include <xcb/composite.h>
#include <xcb/shape.h>

namespace {

/// Access to the pixels that the server keeps of a window. Throws X11Error when it keeps none.
class KeptPixels {
  public:
    KeptPixels(const X11Connection& x, xcb_window_t topLevel) : x_(x), pixmap_(xcb_generate_id(x)) {
        x.check(xcb_composite_name_window_pixmap_checked(x, topLevel, pixmap_));
    }
    ~KeptPixels() { xcb_free_pixmap(x_, pixmap_); }
    KeptPixels(const KeptPixels&) = delete;
    KeptPixels& operator=(const KeptPixels&) = delete;

    operator xcb_pixmap_t() const { return pixmap_; }

  private:
    const X11Connection& x_;
    xcb_pixmap_t pixmap_;
};

bool areKept(const X11Connection& x, const DesktopWindow& window) {
    try {
        const KeptPixels pixels(x, window.topLevelID);
        return true;
    } catch (const X11Error&) {
        return false;
    }
}

/// Makes a part of a window black, and its program draw it anew.
void redraw(const X11Connection& x, const DesktopWindow& window, const QRegion& region) {
    for (const QRect& part : region.translated(-window.paintedArea.topLeft())) {
        // What a window covers is lost, and drawn again once the window is gone.
        const auto cover = xcb_generate_id(x);
        const quint32 attributes[] = {x.screen().black_pixel, true};
        xcb_create_window(x, XCB_COPY_FROM_PARENT, cover, window.topLevelID, static_cast<qint16>(part.x()),
                          static_cast<qint16>(part.y()), static_cast<quint16>(part.width()),
                          static_cast<quint16>(part.height()), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT,
                          XCB_CW_BACK_PIXEL | XCB_CW_OVERRIDE_REDIRECT, attributes);
        xcb_map_window(x, cover);
        xcb_destroy_window(x, cover);
    }
}

/// The picture that lies behind all windows; none when nobody tells which one that is.
xcb_pixmap_t backgroundOf(const X11Connection& x) {
    if (!X11Windows::hasCompositor(x)) return XCB_BACK_PIXMAP_PARENT_RELATIVE;
    // A compositor paints the background itself, mostly with the picture that is named here.
    const auto picture = X11Property::numbers(x, X11Property::ask(x, x.root(), "_XROOTPMAP_ID"));
    return picture.empty() ? XCB_NONE : picture.front();
}

/// The desktop without its windows, from its corner to this place. Nothing when nobody tells how it looks.
std::unique_ptr<KeptPixels> keptBackground(const X11Connection& x, QPoint end) try {
    // Only a window can take the background over from the desktop. Nobody gets to see ours: the server keeps its pixels
    // without showing them, and it is gone before another program hears of it. A background picture begins where the
    // window does, so that has to be the desktop's corner.
    const X11ServerGrab oneMoment(x);
    const quint32 attributes[] = {backgroundOf(x), true};
    if (attributes[0] == XCB_NONE) return nullptr;
    const auto window = xcb_generate_id(x);
    xcb_create_window(x, XCB_COPY_FROM_PARENT, window, x.root(), 0, 0, static_cast<quint16>(end.x() + 1),
                      static_cast<quint16>(end.y() + 1), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT,
                      XCB_CW_BACK_PIXMAP | XCB_CW_OVERRIDE_REDIRECT, attributes);
    const auto removal = qScopeGuard([&] { xcb_destroy_window(x, window); });
    // The pointer does not notice it either.
    xcb_shape_rectangles(x, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, XCB_CLIP_ORDERING_UNSORTED, window, 0, 0, 0, nullptr);
    // Where a compositor runs, it has asked for this already, and the server refuses.
    const auto hidden = xcb_composite_redirect_window_checked(x, window, XCB_COMPOSITE_REDIRECT_MANUAL);
    xcb_discard_reply(x, hidden.sequence);
    xcb_map_window(x, window);
    return std::make_unique<KeptPixels>(x, window);
} catch (const X11Error&) {
    return nullptr;
}

/// The part of the desktop that the window covers: programs can cut their windows into any shape.
QRegion shapeOf(const X11Connection& x, const DesktopWindow& window) {
    const auto geometryCookie = xcb_get_geometry(x, window.topLevelID);
    const auto shape =
        x.reply(xcb_shape_get_rectangles_reply, xcb_shape_get_rectangles(x, window.topLevelID, XCB_SHAPE_SK_BOUNDING));
    const int border = x.reply(xcb_get_geometry_reply, geometryCookie)->border_width;
    QRegion region;
    const auto* const parts = xcb_shape_get_rectangles_rectangles(shape.get());
    for (int i = 0; i < xcb_shape_get_rectangles_rectangles_length(shape.get()); ++i) {
        region += QRect(parts[i].x, parts[i].y, parts[i].width, parts[i].height);
    }
    return region.translated(window.paintedArea.topLeft() + QPoint(border, border));
}

}  // namespace

X11WindowContents::X11WindowContents(const X11Connection& x) : x_(x), reader_(x) {
    x.reply(xcb_composite_query_version_reply, xcb_composite_query_version(x, 0, 4));

    const X11ServerGrab oneMoment(x);
    std::vector<std::pair<DesktopWindow, QRegion>> unknownParts;
    QRegion covered;
    for (const auto& window : X11Windows::all(x)) {
        if (!window.isOnScreen) continue;
        const QRegion unknown = covered & window.paintedArea;
        if (!unknown.isEmpty() && !areKept(x, window)) unknownParts.emplace_back(window, unknown);
        covered += window.paintedArea;
    }
    x.check(xcb_composite_redirect_subwindows_checked(x, x.root(), XCB_COMPOSITE_REDIRECT_AUTOMATIC));
    // The server begins with what the screen shows there, which are the windows in front.
    for (const auto& [window, region] : unknownParts) redraw(x, window, region);
}

void X11WindowContents::paint(QPainter& painter, const std::vector<QRect>& areas,
                              const std::vector<DesktopWindow>& windows,
                              const std::function<QBrush(const QRect&)>& guessedBackground) {
    QRect all;
    for (const QRect& area : areas) all |= area;
    if (all.isEmpty()) return;
    const auto background = keptBackground(x_, all.bottomRight());
    for (const QRect& area : areas) {
        if (area.isEmpty()) continue;
        // Whatever is there now must go, also when nothing better is found.
        const QImage known = background ? reader_.read(*background, area) : QImage();
        if (known.isNull() || known.hasAlphaChannel()) painter.fillRect(area, guessedBackground(area));
        painter.drawImage(area.topLeft(), known);
        for (auto window = windows.rbegin(); window != windows.rend(); ++window) {
            const QRect part = window->paintedArea & area;
            if (part.isEmpty()) continue;
            try {
                paintWindow(painter, part, *window);
            } catch (const X11Error&) {  // NOLINT(bugprone-empty-catch): it has closed or changed its size
            }
        }
    }
}

QRect X11WindowContents::shownPart(const DesktopWindow& own) {
    constexpr int movement = 16;
    const QRect now = opaquePart(own).adjusted(-movement, -movement, movement, movement) & own.paintedArea;
    const QRect before = std::exchange(lastShown_[own.id], now);
    return (now | before) & own.paintedArea;
}

/// All of it when that can't be told.
QRect X11WindowContents::opaquePart(const DesktopWindow& window) {
    if (!X11Windows::hasCompositor(x_)) return window.paintedArea;
    try {
        const KeptPixels pixels(x_, window.topLevelID);
        const QImage image = reader_.read(pixels, QRect(QPoint(), window.paintedArea.size()));
        if (!image.hasAlphaChannel()) return window.paintedArea;
        QRect opaque;
        for (int y = 0; y < image.height(); ++y) {
            const std::span row(reinterpret_cast<const QRgb*>(image.constScanLine(y)), std::size_t(image.width()));
            const auto isSeen = [](QRgb pixel) { return qAlpha(pixel) > 0; };
            const auto first = std::ranges::find_if(row, isSeen) - row.begin();
            const auto behind = std::ranges::find_if(row | std::views::reverse, isSeen).base() - row.begin();
            if (first < behind) opaque |= QRect(QPoint(int(first), y), QPoint(int(behind) - 1, y));
        }
        return opaque.translated(window.paintedArea.topLeft());
    } catch (const X11Error&) {  // it has closed or changed its size
        return window.paintedArea;
    }
}

void X11WindowContents::paintWindow(QPainter& painter, const QRect& area, const DesktopWindow& window) {
    // All that can fail comes first: the painter must be left as it was.
    const KeptPixels pixels(x_, window.topLevelID);
    QRegion shape = shapeOf(x_, window);
    const QImage image = reader_.read(pixels, area.translated(-window.paintedArea.topLeft()));
    // Around it, some window managers leave a margin for the pointer, and show nothing there.
    if (!image.hasAlphaChannel()) shape &= window.frame;
    painter.save();
    painter.setClipRegion(shape);
    painter.drawImage(area.topLeft(), image);
    painter.restore();
}
