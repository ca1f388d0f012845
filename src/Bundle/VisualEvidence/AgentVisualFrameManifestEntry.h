#pragma once

#include "Core/Text/RawValue.h"

#include <QUuid>

#include <vector>

class JsonMembers;

/// How much a screenshot matters; the first is kept before all others. Stored as a number from 0 to 3.
enum class AgentVisualEvidenceTier { required, action, transcript, continuity };

/// Why a screenshot is evidence.
enum class AgentVisualEvidenceReason {
    sessionStart,
    sessionStop,
    contextBoundary,
    focus,
    errorOrBlocker,
    result,
    textInputFinal,
    postSubmitState,
    riskFinding,
    action,
    finalTranscript,
    continuity,
};

/// How much a screenshot matters that is needed for this reason.
AgentVisualEvidenceTier tierOf(AgentVisualEvidenceReason reason);

/// What became of a screenshot.
enum class AgentVisualEvidenceDisposition { retained, representedByAlias, unrepresented };

/// Why another screenshot may stand for one that was left out.
enum class AgentVisualEvidenceAliasReason { stableVisualState, sameEventGrid, budgetRepresentative };

/// The decision on one screenshot of a recording.
struct AgentVisualFrameManifestEntry {
    QString assetID;
    qint64 offsetMs = 0;
    std::optional<QString> contextRef;
    std::optional<quint32> displayID;
    qint64 byteSize = 0;
    AgentVisualEvidenceTier tier{};
    std::vector<AgentVisualEvidenceReason> reasons;
    AgentVisualEvidenceDisposition disposition{};
    /// These three are set together, for a screenshot that another one stands for.
    std::optional<QString> representativeAssetID;
    std::optional<AgentVisualEvidenceAliasReason> aliasReason;
    std::optional<bool> aliasPreservesVisualState;
    std::vector<QUuid> sourceEventIDs;
    std::vector<QUuid> transcriptSegmentIDs;

    bool operator==(const AgentVisualFrameManifestEntry&) const = default;
    void describe(JsonMembers& json);
};

template <>
struct RawValues<AgentVisualEvidenceReason> {
    static constexpr std::array texts{
        "session-start",    "session-stop",      "context-boundary", "focus",  "error-or-blocker", "result",
        "text-input-final", "post-submit-state", "risk-finding",     "action", "final-transcript", "continuity",
    };
};

template <>
struct RawValues<AgentVisualEvidenceDisposition> {
    static constexpr std::array texts{"retained", "represented-by-alias", "unrepresented"};
};

template <>
struct RawValues<AgentVisualEvidenceAliasReason> {
    static constexpr std::array texts{"stable-visual-state", "same-event-grid", "budget-representative"};
};
