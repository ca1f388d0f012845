#pragma once

#include <QPoint>

#include <optional>

/// Whether the user holds a mouse button down, over any program's window: the toolkit knows of our own only. For the
/// interface thread.
bool isPointerButtonPressed();

/// Whether the user is doing something by which parts of a window may come and go: holds a mouse button or a key, or
/// has just clicked, as far as one of the functions here was asked meanwhile. For any thread.
bool areHandsBusy();

/// Where the pointer is on the desktop, while no button is held down.
std::optional<QPoint> hoveringPointer();
/// The same while one is.
std::optional<QPoint> draggingPointer();
