#pragma once

#include "Bundle/Inspection/VantleBundleInspection.h"
#include "Bundle/Readiness/VantleSinglePasteContentReadiness.h"

/// Whether a work bundle may be handed to an agent by one pasted request.
struct VantleSinglePasteArchiveAssessment {
    enum class Kind {
        upgradeRequired,  ///< it was made for an earlier format or request
        contentNotReady,
        invalid,
        eligible,
    };

    Kind kind{};
    QString detail;   ///< the format version to be upgraded, or an English sentence that says what is invalid
    QString message;  ///< what the user should know of an invalid one
    std::optional<VantleSinglePasteContentReadiness> readiness;  ///< what the content lacks

    static VantleSinglePasteArchiveAssessment assess(const VantleBundleInspection& bundle);

    /// True also when the user can explain the task to the agent, see VantleSinglePasteContentReadiness.
    bool allowsManualCopy() const;

    bool operator==(const VantleSinglePasteArchiveAssessment&) const = default;
};
