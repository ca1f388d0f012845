#include "Bundle/VisualEvidence/AgentVisualFrameManifestEntry.h"

#include "Core/Json/JsonRecord.h"

AgentVisualEvidenceTier tierOf(AgentVisualEvidenceReason reason) {
    switch (reason) {
        case AgentVisualEvidenceReason::action:
            return AgentVisualEvidenceTier::action;
        case AgentVisualEvidenceReason::finalTranscript:
            return AgentVisualEvidenceTier::transcript;
        case AgentVisualEvidenceReason::continuity:
            return AgentVisualEvidenceTier::continuity;
        default:
            return AgentVisualEvidenceTier::required;
    }
}

void AgentVisualFrameManifestEntry::describe(JsonMembers& json) {
    json.member("assetID", assetID);
    json.member("offsetMs", offsetMs);
    json.member("contextRef", contextRef);
    json.member("displayID", displayID);
    json.member("byteSize", byteSize);
    auto tierNumber = static_cast<qint64>(tier);
    json.member("tier", tierNumber);
    if (tierNumber < 0 || tierNumber > static_cast<qint64>(AgentVisualEvidenceTier::continuity)) {
        JsonCoding::failMember("tier", QStringLiteral("is not a number from 0 to 3"));
    }
    tier = static_cast<AgentVisualEvidenceTier>(tierNumber);
    json.member("reasons", reasons);
    json.member("disposition", disposition);
    json.member("representativeAssetID", representativeAssetID);
    json.member("aliasReason", aliasReason);
    json.member("aliasPreservesVisualState", aliasPreservesVisualState);
    json.member("sourceEventIDs", sourceEventIDs);
    json.member("transcriptSegmentIDs", transcriptSegmentIDs);
}
