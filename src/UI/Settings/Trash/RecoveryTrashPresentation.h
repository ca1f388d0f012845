#pragma once

#include "Core/Time/Date.h"

namespace RecoveryTrashPresentation {

/// "7 days left", "1 hour left": rounded up, in hours on the last day.
QString remainingTime(Date expiresAt, Date now);

}  // namespace RecoveryTrashPresentation
