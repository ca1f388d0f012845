#pragma once

#include <QString>
#include <QUuid>

#include <optional>
#include <vector>

class JsonMembers;

/// One row of evidence-index.jsonl: from an identifier to the file that holds the evidence, and to what is related.
struct BundleEvidenceIndexEntry {
    QString id;
    QString kind;  ///< event, transcript segment, context, asset, target locator, semantic action or evidence gap
    std::optional<qint64> offsetMs;
    QString sourceFile;
    QString sourceRecordID;  ///< the identifier inside that file
    std::optional<QString> eventType;
    std::optional<QString> contextRef;
    std::vector<QString> assetRefs;
    std::vector<QUuid> transcriptSegmentRefs;
    std::vector<QString> targetLocatorRefs;
    std::vector<QString> semanticActionRefs;
    std::vector<QUuid> affectedEventRefs;
    std::optional<QString> status;

    bool operator==(const BundleEvidenceIndexEntry&) const = default;
    void describe(JsonMembers& json);
};
