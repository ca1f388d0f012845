#include "Bundle/Build/ContextContract/BundleContextContractBuilder.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {

/// Records of every kind, many of them from the same moment.
struct Recording {
    VantleBundleBuildRequest request{
        .events = {event(1, u"focus.point"_s),
                   event(2, u"speech.segment"_s, R"({"segmentID": "00000008-0000-0000-0000-000000000000"})"),
                   event(3, u"evidence.gap"_s, R"({"affectedEventRefs": ["00000002-0000-0000-0000-000000000000", "x",
                         "00000001-0000-0000-0000-000000000000", "00000002-0000-0000-0000-000000000000"]})")},
        .transcript = {{.id = id(8), .startMs = 1000, .isFinal = true}, {.id = id(9), .startMs = 500}},
        .contexts = {{.id = u"context-1"_s,
                      .offsetMs = 1000,
                      .targetLocators = {{.id = u"b"_s}, {.id = u"a"_s}, {.id = u"b"_s}}}}};
    std::vector<AssetRecord> assets{
        {.id = u"screen-1"_s, .capturedAtMs = 1000, .status = AssetRecord::Status::omittedFromAgentView},
        {.id = u"audio"_s}};
    std::vector<FocusSpeechAssociation> associations{{id(1), 1, {id(9), id(8)}}, {id(2), 2, {id(8)}}};
    BundleContextContract contract{.targetLocators = {{.id = u"b"_s, .observedAtMs = 1000, .sourceEventID = id(1)},
                                                      {.id = u"a"_s, .observedAtMs = 1000, .sourceEventID = id(1)},
                                                      {.id = u"c"_s, .observedAtMs = 1000}},
                                   .semanticActions = {{.id = u"act"_s,
                                                        .kind = u"copy"_s,
                                                        .occurredAtMs = 1000,
                                                        .sourceEventID = id(1),
                                                        .targetLocatorRefs = {u"b"_s, u"a"_s},
                                                        .inputAssetRefs = {u"z"_s},
                                                        .outputAssetRefs = {u"y"_s},
                                                        .evidenceAssetRefs = {u"z"_s, u"x"_s}}}};
    BundleCaptureCompleteness completeness{
        .evidenceGaps = {{.id = u"bundle-failure-001"_s, .affectedEventRefs = {id(2), id(2)}},
                         {.id = u"event-3"_s, .startMs = 1000}}};

    std::vector<BundleEvidenceIndexEntry> index() const {
        return BundleContextContractBuilder::evidenceIndex(BundledRecording(request), assets, associations, contract,
                                                           completeness);
    }
    BundleEvidenceIndexEntry row(const QString& id) const {
        for (const BundleEvidenceIndexEntry& row : index()) {
            if (row.id == id) return row;
        }
        throw std::runtime_error("no row " + id.toStdString());
    }
};

}  // namespace

TEST(EvidenceIndex, ListsAllRecordsByTimeKindAndId) {
    std::vector<QString> ids;
    for (const BundleEvidenceIndexEntry& row : Recording().index()) ids.push_back(row.id);
    EXPECT_THAT(
        ids,
        ElementsAre(u"transcript:00000009-0000-0000-0000-000000000000"_s, u"asset:screen-1"_s, u"context:context-1"_s,
                    u"event:00000001-0000-0000-0000-000000000000"_s, u"evidence-gap:event-3"_s,
                    u"semantic-action:act"_s, u"target-locator:a"_s, u"target-locator:b"_s, u"target-locator:c"_s,
                    u"transcript:00000008-0000-0000-0000-000000000000"_s,
                    u"event:00000002-0000-0000-0000-000000000000"_s, u"event:00000003-0000-0000-0000-000000000000"_s,
                    u"asset:audio"_s, u"evidence-gap:bundle-failure-001"_s));
}

TEST(EvidenceIndex, LeadsFromAnEventToAllThatBelongsToIt) {
    const Recording recording;
    const auto marker = recording.row(u"event:00000001-0000-0000-0000-000000000000"_s);
    EXPECT_EQ(marker, (BundleEvidenceIndexEntry{.id = marker.id,
                                                .kind = u"event"_s,
                                                .offsetMs = 1000,
                                                .sourceFile = u"timeline.jsonl"_s,
                                                .sourceRecordID = uuidText(id(1)),
                                                .eventType = u"focus.point"_s,
                                                .transcriptSegmentRefs = {id(8), id(9)},
                                                .targetLocatorRefs = {u"a"_s, u"b"_s},
                                                .semanticActionRefs = {u"act"_s}}));
    EXPECT_THAT(recording.row(u"event:00000002-0000-0000-0000-000000000000"_s).transcriptSegmentRefs,
                ElementsAre(id(8)));
    EXPECT_THAT(recording.row(u"event:00000003-0000-0000-0000-000000000000"_s).affectedEventRefs,
                ElementsAre(id(1), id(2)));
}

TEST(EvidenceIndex, LeadsToTheRecordsInTheOtherDocuments) {
    const Recording recording;
    const BundleEvidenceIndexEntry rows[] = {
        {.id = u"transcript:00000009-0000-0000-0000-000000000000"_s,
         .kind = u"transcript"_s,
         .offsetMs = 500,
         .sourceFile = u"transcript.jsonl"_s,
         .sourceRecordID = uuidText(id(9)),
         .transcriptSegmentRefs = {id(9)},
         .status = u"interim"_s},
        {.id = u"context:context-1"_s,
         .kind = u"context"_s,
         .offsetMs = 1000,
         .sourceFile = u"context.json"_s,
         .sourceRecordID = u"context-1"_s,
         .contextRef = u"context-1"_s,
         .targetLocatorRefs = {u"a"_s, u"b"_s},
         .status = u"observed"_s},
        {.id = u"asset:screen-1"_s,
         .kind = u"asset"_s,
         .offsetMs = 1000,
         .sourceFile = u"assets.jsonl"_s,
         .sourceRecordID = u"screen-1"_s,
         .assetRefs = {u"screen-1"_s},
         .status = u"omitted-from-agent-view"_s},
        {.id = u"target-locator:c"_s,
         .kind = u"targetLocator"_s,
         .offsetMs = 1000,
         .sourceFile = u"context.json"_s,
         .sourceRecordID = u"c"_s,
         .targetLocatorRefs = {u"c"_s},
         .status = u"observed"_s},
        {.id = u"semantic-action:act"_s,
         .kind = u"semanticAction"_s,
         .offsetMs = 1000,
         .sourceFile = u"context.json"_s,
         .sourceRecordID = u"act"_s,
         .eventType = u"copy"_s,
         .assetRefs = {u"z"_s, u"y"_s, u"x"_s},
         .targetLocatorRefs = {u"b"_s, u"a"_s},
         .semanticActionRefs = {u"act"_s},
         .status = u"observed"_s},
        {.id = u"evidence-gap:bundle-failure-001"_s,
         .kind = u"evidenceGap"_s,
         .sourceFile = u"context.json"_s,
         .sourceRecordID = u"bundle-failure-001"_s,
         .affectedEventRefs = {id(2), id(2)},
         .status = u"gap"_s},
    };
    for (const BundleEvidenceIndexEntry& row : rows) EXPECT_EQ(recording.row(row.id), row) << row.id.toStdString();
    EXPECT_EQ(recording.row(u"transcript:00000008-0000-0000-0000-000000000000"_s).status, u"final"_s);
}
