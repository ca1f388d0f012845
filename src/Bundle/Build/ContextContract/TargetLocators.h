#pragma once

#include "Core/Models/Bundle/BundleContextDocument.h"
#include "Core/Models/Session/SessionEvent.h"

/// The places that the work in a recording touched: files, folders, addresses, documents, conversations.
namespace TargetLocators {

/// `reportedBy` is the event that recorded the snapshot.
std::vector<BundleTargetLocator> of(const ContextSnapshot& context, const std::optional<QUuid>& reportedBy);

/// Those that the event lists, and those that its well-known fields name.
std::vector<BundleTargetLocator> of(const SessionEvent& event, std::vector<QString>& failures);

}  // namespace TargetLocators
