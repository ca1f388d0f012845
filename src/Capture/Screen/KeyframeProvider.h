#pragma once

#include "Core/Async/Async.h"

#include <QString>

#include <functional>
#include <vector>

/// Lets a collector ask for a picture of the screen when it has noticed something, with the reason, such as
/// "clipboard.changed". Gives the ids of the pictures' assets, none when there are no pictures.
using KeyframeProvider = std::function<Async<std::vector<QString>>(QString reason)>;

/// Tells what has changed since it was made: looks again, and gives pictures if people see something else by now in the
/// window that is still in front. A new colour is no change, as of a button under the pointer.
using ScreenChange = std::function<Async<std::vector<QString>>(QString reason)>;

/// Lets it ask how the screen looked last while this window was in front.
using LastLookProvider = std::function<Async<std::vector<QString>>(quint32 window)>;
