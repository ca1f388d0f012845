#pragma once

#include "Core/Async/Async.h"
#include "Core/Time/Clock.h"

#include <QStringList>

#include <functional>

/// What the character does by itself while nothing happens. Every 8 to 15 seconds it does one of the actions, each of
/// which `act` awaits; who has fallen asleep wakes up. An empty name is for going back to rest. While `isBusy` holds,
/// the user has to do with the character, and it does nothing else.
Async<> performIdleActions(Clock& clock, QStringList actions, std::function<bool()> isBusy,
                           std::function<Async<>(QString)> act);
