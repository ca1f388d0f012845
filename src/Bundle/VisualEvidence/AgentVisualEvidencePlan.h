#pragma once

#include "Bundle/VisualEvidence/AgentVisualFrameManifestEntry.h"

#include <map>

/// A screenshot left out of the bundle, and the retained one that stands for it.
struct AgentVisualEvidenceAlias {
    QString omittedAssetID;
    QString representativeAssetID;
    AgentVisualEvidenceAliasReason reason{};
    qint64 offsetDistanceMs = 0;
    bool preservesVisualState = false;

    bool operator==(const AgentVisualEvidenceAlias&) const = default;
    void describe(JsonMembers& json);
};

enum class AgentVisualEvidencePlanStatus {
    withinBudget,
    requiredEvidenceExceedsBudget,
    missingRequiredEvidence,
    missingRequiredEvidenceAndExceedsBudget,
};

struct AgentVisualEvidenceSelectionStats {
    qint64 gridSizeMs = 0;
    qint64 targetByteBudget = 0;
    qint64 inputVisualAssetCount = 0;
    qint64 inputVisualBytes = 0;
    qint64 retainedAssetCount = 0;
    qint64 retainedBytes = 0;
    qint64 requiredRepresentativeCount = 0;
    qint64 requiredRepresentativeBytes = 0;
    qint64 aliasedAssetCount = 0;
    qint64 aliasedBytes = 0;
    qint64 stableStateAliasCount = 0;
    qint64 budgetRepresentativeCount = 0;
    qint64 unrepresentedAssetCount = 0;
    qint64 unrepresentedBytes = 0;
    qint64 finalTranscriptSegmentCount = 0;
    qint64 representedFinalTranscriptSegmentCount = 0;
    std::vector<QString> missingRequiredEvidenceAnchors;
    AgentVisualEvidencePlanStatus status{};

    bool operator==(const AgentVisualEvidenceSelectionStats&) const = default;
    void describe(JsonMembers& json);
};

/// visual-evidence.json: which screenshots of a recording the agent gets, and which of them stands for each
/// one that was left out.
struct AgentVisualEvidencePlan {
    std::vector<QString> retainedAssetIDs;
    std::map<QString, QString> omittedToRepresentativeAssetID;
    std::vector<AgentVisualEvidenceAlias> aliases;
    std::vector<AgentVisualFrameManifestEntry> frameManifestEntries;
    AgentVisualEvidenceSelectionStats selectionStats;

    bool operator==(const AgentVisualEvidencePlan&) const = default;
    void describe(JsonMembers& json);
};

/// What the bundle has to say about pictures that are missing or left out without a representative.
std::vector<QString> visualEvidenceFailureReasons(const AgentVisualEvidencePlan& plan);

template <>
struct RawValues<AgentVisualEvidencePlanStatus> {
    static constexpr std::array texts{
        "within-budget",
        "required-evidence-exceeds-budget",
        "missing-required-evidence",
        "missing-required-evidence-and-exceeds-budget",
    };
};
