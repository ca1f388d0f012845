#pragma once

#include "Core/Models/Bundle/BundleTimelineEntry.h"
#include "Core/Models/Library/VantleTaskRecord.h"
#include "Core/Models/Session/ContextSnapshot.h"

/// Finds out from a recording where its work landed: in the contexts of the events that mark a destination.
/// Pure functions, for any thread.
namespace VantleDeliveryContextResolver {

/// Nothing when no event marks a destination or nothing is known about the place.
std::optional<VantleDeliveryContext> resolve(const std::vector<SessionEvent>& events,
                                             const std::vector<ContextSnapshot>& contexts);

/// The same from the timeline of a work bundle.
std::optional<VantleDeliveryContext> resolve(const std::vector<BundleTimelineEntry>& timeline,
                                             const std::vector<ContextSnapshot>& contexts);

}  // namespace VantleDeliveryContextResolver
