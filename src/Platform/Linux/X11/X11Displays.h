#pragma once

#include "Platform/Display.h"

class X11Connection;

/// The monitors, the primary one first, asked for over the caller's own connection.
std::vector<Display> x11Displays(const X11Connection& x);
