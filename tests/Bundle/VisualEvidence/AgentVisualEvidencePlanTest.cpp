#include "Bundle/VisualEvidence/AgentVisualEvidenceAsset.h"
#include "Bundle/VisualEvidence/AgentVisualEvidencePlan.h"
#include "Support/StoredForm.h"

#include <gtest/gtest.h>

TEST(AgentVisualEvidencePlan, KeepsItsStoredForm) {
    expectStoredForm<AgentVisualEvidencePlan>(R"json({
        "retainedAssetIDs": ["screen-2-display-1", "screen-1-display-1"],
        "omittedToRepresentativeAssetID*": {"screen-3-display-1": "screen-2-display-1"},
        "aliases": [{
            "omittedAssetID": "screen-3-display-1", "representativeAssetID": "screen-2-display-1",
            "reason": "stable-visual-state", "offsetDistanceMs": 400, "preservesVisualState": true
        }],
        "frameManifestEntries": [{
            "assetID": "screen-3-display-1", "offsetMs": 9000, "contextRef?": "context-1", "displayID?": 4294967295,
            "byteSize": 130000, "tier": 3, "reasons": ["result", "continuity"],
            "disposition": "represented-by-alias", "representativeAssetID?": "screen-2-display-1",
            "aliasReason?": "stable-visual-state", "aliasPreservesVisualState?": true,
            "sourceEventIDs": ["11111111-2222-4333-8444-555555555555"], "transcriptSegmentIDs": []
        }],
        "selectionStats": {
            "gridSizeMs": 500, "targetByteBudget": 16777216, "inputVisualAssetCount": 1, "inputVisualBytes": 2,
            "retainedAssetCount": 3, "retainedBytes": 4, "requiredRepresentativeCount": 5,
            "requiredRepresentativeBytes": 6, "aliasedAssetCount": 7, "aliasedBytes": 8, "stableStateAliasCount": 9,
            "budgetRepresentativeCount": 10, "unrepresentedAssetCount": 11, "unrepresentedBytes": 12,
            "finalTranscriptSegmentCount": 13, "representedFinalTranscriptSegmentCount": 14,
            "missingRequiredEvidenceAnchors": ["session-start"], "status": "missing-required-evidence"
        }
    })json");
    expectStoredForm<AgentVisualEvidenceAsset>(R"json({
        "id": "screen-1", "kind": "screen.keyframe", "mimeType": "image/png", "byteSize": 1, "capturedAtMs?": 0,
        "sourceEventID?": "11111111-2222-4333-8444-555555555555", "contextRef?": "context-1", "displayID?": 1,
        "stableVisualStateID?": "state-1"
    })json");
}

TEST(AgentVisualEvidencePlan, TiersAreNumbersFrom0To3) {
    QJsonObject entry = toJson(AgentVisualFrameManifestEntry()).toObject();
    for (const int tier : {-1, 4}) {
        entry.insert(QStringLiteral("tier"), tier);
        EXPECT_THROW(fromJson<AgentVisualFrameManifestEntry>(QJsonValue(entry)), JsonError) << tier;
    }
}

TEST(AgentVisualEvidenceAsset, DisplayIsReadFromTheEndOfTheId) {
    const std::pair<const char*, std::optional<quint32>> cases[] = {
        {"screen-7-display-12", 12},          {"display-1-display-4294967295", 4294967295},
        {"display-4294967296", std::nullopt}, {"display-1-display-", std::nullopt},
        {"display-12a", std::nullopt},        {"display--1", std::nullopt},
        {"Display-1", std::nullopt},
    };
    for (const auto& [id, display] : cases) {
        EXPECT_EQ(AgentVisualEvidenceAsset::inferredDisplayID(QString::fromUtf8(id)), display) << id;
    }
}
