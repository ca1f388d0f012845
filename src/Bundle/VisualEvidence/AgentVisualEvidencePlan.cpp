#include "Bundle/VisualEvidence/AgentVisualEvidencePlan.h"

#include "Core/Json/JsonRecord.h"

#include <QStringList>

using namespace Qt::StringLiterals;

void AgentVisualEvidenceAlias::describe(JsonMembers& json) {
    json.member("omittedAssetID", omittedAssetID);
    json.member("representativeAssetID", representativeAssetID);
    json.member("reason", reason);
    json.member("offsetDistanceMs", offsetDistanceMs);
    json.member("preservesVisualState", preservesVisualState);
}

void AgentVisualEvidenceSelectionStats::describe(JsonMembers& json) {
    json.member("gridSizeMs", gridSizeMs);
    json.member("targetByteBudget", targetByteBudget);
    json.member("inputVisualAssetCount", inputVisualAssetCount);
    json.member("inputVisualBytes", inputVisualBytes);
    json.member("retainedAssetCount", retainedAssetCount);
    json.member("retainedBytes", retainedBytes);
    json.member("requiredRepresentativeCount", requiredRepresentativeCount);
    json.member("requiredRepresentativeBytes", requiredRepresentativeBytes);
    json.member("aliasedAssetCount", aliasedAssetCount);
    json.member("aliasedBytes", aliasedBytes);
    json.member("stableStateAliasCount", stableStateAliasCount);
    json.member("budgetRepresentativeCount", budgetRepresentativeCount);
    json.member("unrepresentedAssetCount", unrepresentedAssetCount);
    json.member("unrepresentedBytes", unrepresentedBytes);
    json.member("finalTranscriptSegmentCount", finalTranscriptSegmentCount);
    json.member("representedFinalTranscriptSegmentCount", representedFinalTranscriptSegmentCount);
    json.member("missingRequiredEvidenceAnchors", missingRequiredEvidenceAnchors);
    json.member("status", status);
}

void AgentVisualEvidencePlan::describe(JsonMembers& json) {
    json.member("retainedAssetIDs", retainedAssetIDs);
    json.member("omittedToRepresentativeAssetID", omittedToRepresentativeAssetID);
    json.member("aliases", aliases);
    json.member("frameManifestEntries", frameManifestEntries);
    json.member("selectionStats", selectionStats);
}

std::vector<QString> visualEvidenceFailureReasons(const AgentVisualEvidencePlan& plan) {
    const std::vector<QString>& anchors = plan.selectionStats.missingRequiredEvidenceAnchors;
    const qint64 unrepresented = plan.selectionStats.unrepresentedAssetCount;
    std::vector<QString> reasons;
    if (!anchors.empty()) {
        reasons.push_back(u"Agent visual evidence is missing required anchor(s): "_s +
                          QStringList(anchors.begin(), anchors.end()).join(u", "));
    }
    if (unrepresented > 0) {
        reasons.push_back(
            u"Agent visual evidence omitted %1 visual asset(s) without a representative."_s.arg(unrepresented));
    }
    return reasons;
}
