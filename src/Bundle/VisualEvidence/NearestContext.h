#pragma once

#include "Core/Models/Session/ContextSnapshot.h"

/// The id of the context observed nearest to this time; of equally near ones the first in the list.
std::optional<QString> nearestContextRef(qint64 offsetMs, const std::vector<ContextSnapshot>& contexts);
