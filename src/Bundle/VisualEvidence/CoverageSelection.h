#pragma once

#include "Bundle/VisualEvidence/VisualEvidenceCandidates.h"

#include <functional>
#include <limits>

/// Chooses screenshots one after the other, each as far in time as possible from those chosen before, so that they
/// spread over the recording instead of clustering. A distance within the same context counts before any other.
class CoverageSelection {
  public:
    /// The candidates are in the order of time and must outlive the selection.
    explicit CoverageSelection(const std::vector<VisualEvidenceCandidate>& candidates);

    void chooseAll(const std::function<bool(const VisualEvidenceCandidate&)>& isWanted);
    /// Chooses among those that are wanted, or among all, as long as something fits into this total of bytes.
    void fill(qint64 byteLimit, const std::function<bool(const VisualEvidenceCandidate&)>& isWanted = {});

    /// In the order of time.
    std::vector<const VisualEvidenceCandidate*> chosen() const;
    qint64 chosenBytes() const { return chosenBytes_; }

  private:
    struct Choice {
        const VisualEvidenceCandidate* candidate = nullptr;
        bool isChosen = false;
        qint64 distanceMs = std::numeric_limits<qint64>::max();  ///< to the nearest chosen one
        std::optional<qint64> distanceInContextMs;               ///< to the nearest chosen one of the same context
    };

    Choice* best(qint64 bytesLeft, const std::function<bool(const VisualEvidenceCandidate&)>& isWanted);
    void choose(Choice& choice);

    std::vector<Choice> choices_;
    qint64 chosenBytes_ = 0;
};
