#pragma once

#include "Capture/Session/SessionEquipment.h"
#include "Core/Time/Clock.h"

/// The equipment that records this desktop and its microphone.
SessionEquipment makeSystemEquipment(Clock& clock, const SessionHandlers& handlers);
