#pragma once

#include "Bundle/Build/ContextContract/BundleContextContract.h"
#include "Bundle/Build/ContextContract/EvidenceLookup.h"

/// Checks that what the records of a recording refer to is there, and is of the right kind.
namespace EvidenceReferences {

/// Stands for an asset that the user took out of the bundle.
inline const QString removedByUser = QStringLiteral("user-removed");

void check(const SessionEvent& event, const EvidenceLookup& recording, std::vector<QString>& failures);

/// Checks the places and the actions, and adds to the contract's own failures.
void check(BundleContextContract& contract, const EvidenceLookup& recording);

}  // namespace EvidenceReferences
