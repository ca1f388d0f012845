#include "Bundle/Build/ContextContract/BundleContextContractBuilder.h"
#include "Bundle/Build/ContextContract/Payload.h"
#include "Core/Text/Canonical.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <limits>
#include <map>
#include <tuple>

using namespace Qt::StringLiterals;

namespace {

using Row = BundleEvidenceIndexEntry;

std::vector<QUuid> sortedWithoutRepeats(std::vector<QUuid> ids) {
    std::ranges::sort(ids, {}, uuidText);
    ids.erase(std::ranges::unique(ids).begin(), ids.end());
    return ids;
}

std::vector<QString> sorted(std::vector<QString> ids) {
    std::ranges::sort(ids, Text::Less());
    return ids;
}

/// Rows that hold nothing yet but what else belongs to each event.
std::map<QUuid, Row> relatedToEvents(const std::vector<FocusSpeechAssociation>& associations,
                                     const BundleContextContract& contract) {
    std::map<QUuid, Row> rows;
    for (const FocusSpeechAssociation& association : associations) {
        std::ranges::copy(association.transcriptSegmentIDs,
                          std::back_inserter(rows[association.focusEventID].transcriptSegmentRefs));
    }
    for (const BundleTargetLocator& locator : contract.targetLocators) {
        if (locator.sourceEventID) rows[*locator.sourceEventID].targetLocatorRefs.push_back(locator.id);
    }
    for (const BundleSemanticAction& action : contract.semanticActions) {
        rows[action.sourceEventID].semanticActionRefs.push_back(action.id);
    }
    return rows;
}

Row rowOf(const SessionEvent& event, Row related) {
    if (event.type == u"speech.segment") {
        const auto segment = Payload::uuid(valueIn(event.payload, u"segmentID"_s));
        if (segment) related.transcriptSegmentRefs.push_back(*segment);
    }
    return {.id = u"event:"_s + uuidText(event.id),
            .kind = u"event"_s,
            .offsetMs = event.offsetMs,
            .sourceFile = u"timeline.jsonl"_s,
            .sourceRecordID = uuidText(event.id),
            .eventType = event.type,
            .contextRef = event.contextRef,
            .assetRefs = event.assetRefs,
            .transcriptSegmentRefs = sortedWithoutRepeats(related.transcriptSegmentRefs),
            .targetLocatorRefs = sorted(related.targetLocatorRefs),
            .semanticActionRefs = sorted(related.semanticActionRefs),
            .affectedEventRefs = event.type == SessionEvent::gapType
                                     ? sortedWithoutRepeats(Payload::affectedEvents(event))
                                     : std::vector<QUuid>()};
}

Row rowOf(const TranscriptSegment& segment) {
    return {.id = u"transcript:"_s + uuidText(segment.id),
            .kind = u"transcript"_s,
            .offsetMs = segment.startMs,
            .sourceFile = u"transcript.jsonl"_s,
            .sourceRecordID = uuidText(segment.id),
            .transcriptSegmentRefs = {segment.id},
            .status = segment.isFinal ? u"final"_s : u"interim"_s};
}

Row rowOf(const ContextSnapshot& context) {
    return {.id = u"context:"_s + context.id,
            .kind = u"context"_s,
            .offsetMs = context.offsetMs,
            .sourceFile = u"context.json"_s,
            .sourceRecordID = context.id,
            .contextRef = context.id,
            .targetLocatorRefs = sorted(Text::withoutRepeats(targetLocatorRefs(context))),
            .status = u"observed"_s};
}

Row rowOf(const AssetRecord& asset) {
    return {.id = u"asset:"_s + asset.id,
            .kind = u"asset"_s,
            .offsetMs = asset.capturedAtMs,
            .sourceFile = u"assets.jsonl"_s,
            .sourceRecordID = asset.id,
            .assetRefs = {asset.id},
            .status = rawValue(asset.status)};
}

Row rowOf(const BundleTargetLocator& locator) {
    return {.id = u"target-locator:"_s + locator.id,
            .kind = u"targetLocator"_s,
            .offsetMs = locator.observedAtMs,
            .sourceFile = u"context.json"_s,
            .sourceRecordID = locator.id,
            .contextRef = locator.contextRef,
            .targetLocatorRefs = {locator.id},
            .status = u"observed"_s};
}

Row rowOf(const BundleSemanticAction& action) {
    std::vector<QString> assets = action.inputAssetRefs;
    std::ranges::copy(action.outputAssetRefs, std::back_inserter(assets));
    std::ranges::copy(action.evidenceAssetRefs, std::back_inserter(assets));
    return {.id = u"semantic-action:"_s + action.id,
            .kind = u"semanticAction"_s,
            .offsetMs = action.occurredAtMs,
            .sourceFile = u"context.json"_s,
            .sourceRecordID = action.id,
            .eventType = action.kind,
            .contextRef = action.contextRef,
            .assetRefs = Text::withoutRepeats(assets),
            .targetLocatorRefs = action.targetLocatorRefs,
            .semanticActionRefs = {action.id},
            .status = u"observed"_s};
}

Row rowOf(const BundleEvidenceGap& gap) {
    return {.id = u"evidence-gap:"_s + gap.id,
            .kind = u"evidenceGap"_s,
            .offsetMs = gap.startMs,
            .sourceFile = u"context.json"_s,
            .sourceRecordID = gap.id,
            .affectedEventRefs = gap.affectedEventRefs,
            .status = u"gap"_s};
}

/// What has no time comes last.
bool precedes(const Row& a, const Row& b) {
    const auto key = [](const Row& row) {
        return std::tuple(row.offsetMs.value_or(std::numeric_limits<qint64>::max()), row.kind);
    };
    return key(a) != key(b) ? key(a) < key(b) : Text::compare(a.id, b.id) < 0;
}

}  // namespace

std::vector<Row> BundleContextContractBuilder::evidenceIndex(const BundledRecording& recording,
                                                             const std::vector<AssetRecord>& assets,
                                                             const std::vector<FocusSpeechAssociation>& associations,
                                                             const BundleContextContract& contract,
                                                             const BundleCaptureCompleteness& completeness) {
    std::vector<Row> rows;
    std::map<QUuid, Row> related = relatedToEvents(associations, contract);
    std::ranges::transform(recording->events, std::back_inserter(rows),
                           [&](const SessionEvent& event) { return rowOf(event, related[event.id]); });
    const auto add = [&](const auto& records) {
        for (const auto& record : records) rows.push_back(rowOf(record));
    };
    add(recording->transcript);
    add(recording->contexts);
    add(assets);
    add(contract.targetLocators);
    add(contract.semanticActions);
    add(completeness.evidenceGaps);
    std::ranges::stable_sort(rows, precedes);
    return rows;
}
