#pragma once

#include "Bundle/Inspection/VantleBundleInspection.h"
#include "Bundle/Readiness/VantleSinglePasteContentReadiness.h"

/// Whether a work bundle may be handed to an agent by one pasted request.
struct VantleSinglePasteArchiveAssessment {
    enum class Kind {
        upgradeRequired,  ///< it has to be told anew: it was made for an earlier format or request, or elsewhere
        contentNotReady,
        invalid,
        eligible,
    };

    Kind kind{};
    /// The format version to be upgraded, which one from elsewhere lacks; or an English sentence that says what is
    /// invalid.
    QString detail;
    QString message;                                             ///< what the user should know of an invalid one
    std::optional<VantleSinglePasteContentReadiness> readiness;  ///< what the content lacks

    static VantleSinglePasteArchiveAssessment assess(const VantleBundleInspection& bundle);
    /// The same for a bundle that this library has not written. Orders can hide in its documents, which no page shows.
    VantleSinglePasteArchiveAssessment ofForeignBundle() const;

    /// True also when the user can explain the task to the agent, see VantleSinglePasteContentReadiness.
    bool allowsManualCopy() const;

    bool operator==(const VantleSinglePasteArchiveAssessment&) const = default;
};
