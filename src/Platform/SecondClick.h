#pragma once

#include <QWindow>

#include <chrono>

/// Many people double-click everything. When the first click has done its work, the second one must not hit another
/// program that has come to light there. For the interface thread.
namespace SecondClick {

/// A button of the mouse has gone down in one of our windows. If the window floats over other programs, its place takes
/// clicks as long as a second one can follow, whatever becomes of the window.
void expect(const QWindow& window);

/// How long it may still come. What brings another program to the front waits for that: the click would bring our
/// window back.
std::chrono::milliseconds remaining();

}  // namespace SecondClick
