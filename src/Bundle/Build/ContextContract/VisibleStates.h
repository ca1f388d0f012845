#pragma once

#include "Bundle/Build/ContextContract/EvidenceLookup.h"

/// Observations of what a screenshot showed, with the texts that were read from it on this computer.
namespace VisibleStates {

inline const QString eventType = QStringLiteral("screen.visible-state");
inline const QString schema = QStringLiteral("screen.visible-state/v1");
/// Of the action that tells such an observation. Whatever else claims it is refused.
inline const QString actionKind = QStringLiteral("visible-state-observation");

/// True when the observation is complete, tells where it comes from and claims to be nothing else. Otherwise
/// `failures` say what is wrong.
bool validate(const SessionEvent& event, const EvidenceLookup& recording, std::vector<QString>& failures);

}  // namespace VisibleStates
