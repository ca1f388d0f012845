#pragma once

#include "Bundle/VisualEvidence/AgentVisualFrameManifestEntry.h"
#include "Core/Models/Session/ContextSnapshot.h"
#include "Core/Models/Session/SessionEvent.h"
#include "Core/Models/Session/TranscriptSegment.h"

/// A moment of the recording that needs a picture.
struct VisualEvidenceAnchor {
    QString identifier;  ///< what the plan calls it when there is no picture
    AgentVisualEvidenceReason reason{};
    qint64 offsetMs = 0;
    std::optional<QString> contextRef;
    std::optional<quint32> displayID;
    std::vector<QString> directAssetIDs;  ///< the files that show it for certain, pictures or not
    bool preferAfter = false;             ///< a picture from before the moment is only second best
    std::optional<QUuid> eventID;
    std::optional<QUuid> transcriptSegmentID;
};

/// All such moments. The lists are in the order of time; `narration` is what the user said in the end.
std::vector<VisualEvidenceAnchor> visualEvidenceAnchors(const std::vector<SessionEvent>& events,
                                                        const std::vector<ContextSnapshot>& contexts,
                                                        const std::vector<TranscriptSegment>& narration,
                                                        qint64 settleDelayMs);
