#pragma once

#include <QWindow>

/// Brings one of our windows to the front and gives it the keyboard, also while the user works in another program. For
/// windows that the user has just asked for, by whatever way.
void bringToFront(const QWindow& window);

/// Shows one of our windows that is closed, minimised or covered, and leaves the keyboard where it is. For windows that
/// the user has not asked for.
void showWithoutKeyboard(QWindow& window);

/// Whether the user can see at least a part of one of our windows: it is open, and others don't cover all of it.
bool isInSight(const QWindow& window);
