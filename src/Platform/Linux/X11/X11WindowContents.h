#pragma once

#include "Platform/DesktopWindow.h"
#include "Platform/Linux/X11/X11ImageReader.h"

#include <QPainter>

#include <functional>
#include <map>

/// What windows contain, also where others cover them.
///
/// The display server keeps this from the moment on when the object is made. What was covered then is black until its
/// program has drawn it anew, which takes a few milliseconds. For one thread at a time.
class X11WindowContents {
  public:
    explicit X11WindowContents(const X11Connection& x);

    /// Paints the parts of the desktop that lie in these areas as if only these windows existed; the front one comes
    /// first. Windows that have closed or changed their size since they were listed are left out. The guess is only
    /// asked for where nobody can tell the desktop's background.
    void paint(
        QPainter& painter, const std::vector<QRect>& areas, const std::vector<DesktopWindow>& windows,
        const std::function<QBrush(const QRect&)>& guessedBackground = [](const QRect&) { return Qt::black; });

    /// Where a window of this application can be seen, or could be when this was last asked: the desktop may be slow to
    /// draw it. It is larger than what it shows, so that this can move.
    QRect shownPart(const DesktopWindow& own);

  private:
    QRect opaquePart(const DesktopWindow& window);
    void paintWindow(QPainter& painter, const QRect& area, const DesktopWindow& window);

    const X11Connection& x_;
    X11ImageReader reader_;
    std::map<quint32, QRect> lastShown_;
};
