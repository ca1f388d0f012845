#pragma once

#include "Core/Async/Async.h"

#include <QPoint>
#include <QRect>
#include <QString>

#include <functional>
#include <optional>
#include <vector>

/// Lets a collector ask for a picture of the screen when it has noticed something, with the reason, such as
/// "clipboard.changed". Gives the ids of the pictures' assets, none when there are no pictures.
using KeyframeProvider = std::function<Async<std::vector<QString>>(QString reason)>;

/// A click that has also brought its window to the front.
struct RaisingClick {
    QPoint place;
    quint32 window = 0, windowBefore = 0;
    QRect frame;  ///< of the window
};

/// Tells what has changed since it was made: looks again, and gives pictures if people see something else by now in the
/// window that is still in front. A new colour is no change, as of a button under the pointer. When a click has brought
/// the window there, only what it has selected counts.
using ScreenChange = std::function<Async<std::vector<QString>>(QString reason, std::optional<RaisingClick> click)>;

/// Lets it ask how the screen looked last while this window was in front.
using LastLookProvider = std::function<Async<std::vector<QString>>(quint32 window)>;
