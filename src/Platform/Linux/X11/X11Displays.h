#pragma once

#include "Platform/DesktopDisplay.h"

class X11Connection;

/// The monitors, the primary one first, asked for over the caller's own connection.
std::vector<DesktopDisplay> x11Displays(const X11Connection& x);
