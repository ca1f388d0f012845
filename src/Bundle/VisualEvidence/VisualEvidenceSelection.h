#pragma once

#include "Bundle/VisualEvidence/AgentVisualEvidencePlanner.h"
#include "Bundle/VisualEvidence/VisualEvidenceCandidates.h"

/// Which screenshots are kept within a number of bytes, and which of them stands for each of the others.
class VisualEvidenceSelection {
  public:
    struct Representative {
        QString assetID;
        AgentVisualEvidenceAliasReason reason{};

        bool preservesVisualState() const { return reason == AgentVisualEvidenceAliasReason::stableVisualState; }
    };

    /// The candidates are in the order of time. Those of the first tier, and those that steps name, are kept even when
    /// they alone need more than the budget, up to the policy's limit.
    VisualEvidenceSelection(std::vector<VisualEvidenceCandidate> candidates, qint64 byteBudget,
                            const AgentVisualEvidencePlanner::Policy& policy);

    bool isRetained(const QString& assetID) const { return retained_.contains(assetID); }

    /// The retained screenshot that stands for one that was left out; nothing when none can, or none need.
    std::optional<Representative> representativeOf(const QString& assetID) const;

  private:
    /// While a text grows, its last picture tells what was typed.
    void replaceContained(std::vector<VisualEvidenceCandidate>& candidates,
                          bool (*isKept)(const VisualEvidenceCandidate& candidate));
    /// Of the screenshots of one display and context that have the same likeness only the most important stays, with
    /// the reasons of all; the time rank decides between equally important ones.
    template <typename Likeness, typename TimeRank>
    void replaceAlike(std::vector<VisualEvidenceCandidate>& candidates, AgentVisualEvidenceAliasReason reason,
                      Likeness likeness, TimeRank timeRank);
    void retain(const std::vector<VisualEvidenceCandidate>& candidates, qint64 byteBudget,
                const AgentVisualEvidencePlanner::Policy& policy);

    std::set<QString, Text::Less> retained_;
    /// What replaces a screenshot may have been replaced itself.
    std::map<QString, Representative, Text::Less> replacements_;
};
