#pragma once

#include "Bundle/Readiness/VantleSinglePasteContentReadiness.h"
#include "Core/Models/Library/VantleDeliveryContext.h"

/// Proof that the ZIP of a task may be handed over, as long as it has this content.
struct VantleValidatedSinglePasteArchive {
    QString archiveSHA256;
    QUuid bundleID;                                        ///< the task's too
    std::optional<VantleDeliveryContext> deliveryContext;  ///< where the recorded work landed
    bool requiresNoNarrationConfirmation = false;          ///< the user has to explain the task to the agent

    bool operator==(const VantleValidatedSinglePasteArchive&) const = default;
};

/// Whether a task of the library may be handed to an agent by one paste, and if not, why.
struct VantleSinglePasteQualification {
    enum class Kind {
        eligible,
        upgradeRequired,  ///< it was made for an earlier format or request
        contentNotReady,
        invalid,
    };

    Kind kind{};
    QString detail;  ///< the format version to be upgraded, or a sentence for the user that says what is invalid
    std::optional<VantleValidatedSinglePasteArchive> archive;    ///< of an eligible task
    std::optional<VantleSinglePasteContentReadiness> readiness;  ///< what the content lacks

    bool operator==(const VantleSinglePasteQualification&) const = default;
};
