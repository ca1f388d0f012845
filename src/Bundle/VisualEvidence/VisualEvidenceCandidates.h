#pragma once

#include "Bundle/VisualEvidence/AgentVisualEvidenceAsset.h"
#include "Bundle/VisualEvidence/VisualEvidenceAnchors.h"
#include "Core/Text/Canonical.h"

#include <map>
#include <set>

/// One screenshot of the recording and what it is evidence of.
struct VisualEvidenceCandidate {
    AgentVisualEvidenceAsset asset;
    qint64 offsetMs = 0;                ///< when it was taken
    std::optional<QString> contextRef;  ///< what was in front
    QString containedIn;                ///< the id of a later one that shows all of it and more; mostly empty
    bool isNamed = false;               ///< by a step of the workflow, which it completes
    std::set<AgentVisualEvidenceReason> reasons{AgentVisualEvidenceReason::continuity};
    std::set<QUuid> sourceEventIDs;
    std::set<QUuid> transcriptSegmentIDs;

    /// That of the strongest reason.
    AgentVisualEvidenceTier tier() const;
    /// Makes it stand for another one, too.
    void replace(const VisualEvidenceCandidate& other);
};

/// All screenshots of a recording, in the order of time and then of their ids.
class VisualEvidenceCandidates {
  public:
    /// `events` and `contexts` are in the order of time. Assets that are no pictures are left out.
    VisualEvidenceCandidates(const std::vector<AgentVisualEvidenceAsset>& assets,
                             const std::vector<SessionEvent>& events, const std::vector<ContextSnapshot>& contexts);

    const std::vector<VisualEvidenceCandidate>& all() const { return candidates_; }
    /// Nothing when there is no such screenshot.
    const VisualEvidenceCandidate* find(const QString& assetID) const;

    void addReason(const QString& assetID, AgentVisualEvidenceReason reason);
    void setNamed(const QString& assetID);

    /// Makes the screenshots that show this moment its evidence: those that the anchor names, or else the nearest of
    /// the same context and display. False when there is none.
    bool attach(const VisualEvidenceAnchor& anchor, qint64 maximumDistanceMs);

  private:
    /// A time at which the screen looked as in one of the screenshots.
    struct Sighting {
        qint64 offsetMs = 0;
        std::optional<QString> contextRef;
        std::size_t place = 0;  ///< in `candidates_`
    };
    using Sightings = std::vector<Sighting>;

    /// Where the display matters and is known, the screenshots of other displays are left out.
    Sightings namedBy(const VisualEvidenceAnchor& anchor) const;
    /// Those within the distance that are of the anchor's context and display.
    Sightings near(const VisualEvidenceAnchor& anchor, const Sightings& sightings, qint64 maximumDistanceMs) const;
    /// One at most. Of equally good ones the earliest screenshot is taken.
    static Sightings bestOf(const Sightings& sightings, const VisualEvidenceAnchor& anchor);

    std::vector<VisualEvidenceCandidate> candidates_;
    std::map<QString, std::size_t, Text::Less> places_;
    Sightings captures_;       ///< when each was taken
    Sightings reappearances_;  ///< when events referred to them
};
