#pragma once

#include "Bundle/Build/BundledRecording.h"
#include "Bundle/VisualEvidence/AgentVisualEvidenceAsset.h"
#include "Bundle/VisualEvidence/AgentVisualEvidencePlan.h"
#include "Core/Text/Canonical.h"

#include <limits>
#include <set>

/// Chooses the few screenshots of a recording that an agent should look at, and names one of them for each that is left
/// out.
///
/// Moments that matter, such as a marker, an error or a change of window, get their picture whatever it costs. The rest
/// of the bytes goes to what the user did and said, and then to what lies far in time from everything chosen. The same
/// recording always gives the same plan, in whatever order its parts are listed.
namespace AgentVisualEvidencePlanner {

/// What the pictures of a work bundle may take together, however many matter. Recordings name the same number in their
/// `ScreenCapturePolicy`.
inline constexpr qint64 targetBytes = 16 << 20;

struct Policy {
    qint64 gridSizeMs = 500;              ///< of less important screenshots taken within this time one is enough
    qint64 maximumDistanceMs = 5000;      ///< how far from a moment its picture may have been taken
    qint64 settleDelayMs = 500;           ///< how long the screen takes to show the result of an action
    qint64 actionBudgetPercent = 50;      ///< for what the user did, of the bytes that the important screenshots leave
    qint64 transcriptBudgetPercent = 35;  ///< for what the user said, of the same bytes
    /// What important screenshots may take when they need more than the budget. Beyond it go first those that a later
    /// one shows as well; then the rest is thinned out evenly, and what was typed is kept longest.
    qint64 maximumBytes = std::numeric_limits<qint64>::max();
};

/// Screenshots in `requiredAssetIDs` are always kept. What steps of the workflow name is as important as a change of
/// window: another one would show something else than they tell. `assets` that are no pictures don't count.
AgentVisualEvidencePlan plan(const BundledRecording& recording, const std::vector<AgentVisualEvidenceAsset>& assets,
                             const std::set<QString, Text::Less>& requiredAssetIDs, qint64 targetByteBudget,
                             Policy policy = {}, const std::set<QString, Text::Less>& namedAssetIDs = {});

}  // namespace AgentVisualEvidencePlanner
