#pragma once

#include "Core/Time/Clock.h"

/// When what the application does to its windows shows on the screen.
namespace ScreenUpdate {

/// Returns when windows that were just closed are gone from the screen, and from pictures of it.
Async<> finished(Clock& clock);

}  // namespace ScreenUpdate
