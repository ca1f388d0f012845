#pragma once

#include "Core/Models/Bundle/VantleBundleBuildRequest.h"
#include "Core/Text/Canonical.h"

#include <set>

/// Recognises what a recording holds of this application itself: its windows, and events that came from it or went to
/// it. Collectors leave such things out; this is for what slipped through.
class OwnEvidence {
  public:
    explicit OwnEvidence(const VantleBundleBuildRequest& request);

    bool includes(const ContextSnapshot& context) const;
    bool includes(const SessionEvent& event) const;

  private:
    std::set<QString, Text::Less> ownContexts_;
    bool isRecordedByThisProcess_;
};
