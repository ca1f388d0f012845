#pragma once

#include <QPoint>

#include <chrono>
#include <optional>

/// Whether the user holds a mouse button down, over any program's window: the toolkit knows of our own only. For the
/// interface thread.
bool isPointerButtonPressed();

/// Whether the user holds down any mouse button or key. For any thread.
bool isAnythingPressed();
/// How long ago one of the functions here has last seen that a mouse button was held. For any thread.
std::chrono::nanoseconds sinceLastHold();

/// Where the pointer is on the desktop, while no button is held down.
std::optional<QPoint> hoveringPointer();
/// The same while one is.
std::optional<QPoint> draggingPointer();
