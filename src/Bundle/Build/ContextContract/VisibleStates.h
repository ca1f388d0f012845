#pragma once

#include "Bundle/Build/ContextContract/EvidenceLookup.h"

/// Observations of what a screenshot showed, with the texts that were read from it on this computer.
namespace VisibleStates {

/// True when the observation is complete, tells where it comes from and claims to be nothing else. Otherwise
/// `failures` say what is wrong.
bool validate(const SessionEvent& event, const EvidenceLookup& recording, std::vector<QString>& failures);

}  // namespace VisibleStates
