#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

/// What a task lacks before an agent can carry it out from one pasted request.
struct VantleSinglePasteContentReadiness {
    struct Issue {
        QString code;     ///< the same for the same lack
        QString summary;  ///< for the user; Chinese only

        bool operator==(const Issue&) const = default;
    };

    QString status;  ///< as the task document has it
    std::vector<Issue> issues;
    std::vector<QString> blockingKnownUnknownIDs;

    /// Nothing when the task lacks nothing.
    static std::optional<VantleSinglePasteContentReadiness> assess(const BundleTaskDocument& task);

    std::vector<QString> reasonCodes() const;
    /// True when only the spoken explanation is missing, and what follows from that: the user may still hand over the
    /// recording and explain the task to the agent.
    bool canCopyRecordingWithoutNarration() const;

    bool operator==(const VantleSinglePasteContentReadiness&) const = default;
};
