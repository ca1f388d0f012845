#pragma once

#include "Core/Models/Session/ContextSnapshot.h"
#include "Core/Models/Session/SessionCompleteness.h"
#include "Core/Models/Session/SessionDescriptor.h"

/// One known gap in the evidence.
struct BundleEvidenceGap {
    QString id;
    QString category;
    QString reason;
    std::optional<QString> detail;
    std::optional<QString> channel;
    std::optional<qint64> startMs;
    std::optional<qint64> endMs;
    std::vector<QUuid> affectedEventRefs;
    std::optional<QUuid> sourceEventID;  ///< the event that reported the gap

    bool operator==(const BundleEvidenceGap&) const = default;
    void describe(JsonMembers& json);
};

struct BundleCaptureCompleteness {
    SessionCompleteness status{};
    std::vector<BundleEvidenceGap> evidenceGaps;

    bool operator==(const BundleCaptureCompleteness&) const = default;
    void describe(JsonMembers& json);
};

/// One observed target that a task may refer to: a TargetLocator with the story of its observation.
struct BundleTargetLocator {
    QString id;
    QString kind;
    QString value;
    std::optional<QString> displayName;
    qint64 observedAtMs = 0;
    std::optional<QUuid> sourceEventID;
    std::optional<QString> contextRef;
    QString provenance;  ///< how the locator was obtained
    JSONValue::Object attributes;

    bool operator==(const BundleTargetLocator&) const = default;
    void describe(JsonMembers& json);
};

/// One action recognised in the recording.
struct BundleSemanticAction {
    QString id;
    QString kind;
    qint64 occurredAtMs = 0;
    QUuid sourceEventID;
    std::optional<QString> contextRef;
    std::vector<QString> targetLocatorRefs;
    std::vector<QString> inputAssetRefs;
    std::vector<QString> outputAssetRefs;
    std::vector<QString> evidenceAssetRefs;
    JSONValue::Object attributes;

    bool operator==(const BundleSemanticAction&) const = default;
    void describe(JsonMembers& json);
};

/// context.json: which targets, actions and contexts a recording shows, and where it has gaps.
struct BundleContextDocument {
    struct Format {
        QString identifier = QStringLiteral("brivanta-context");
        qint64 version = 1;

        bool operator==(const Format&) const = default;
        void describe(JsonMembers& json);
    };

    Format format;
    SessionDescriptor session;
    BundleCaptureCompleteness captureCompleteness;
    std::vector<BundleTargetLocator> targetLocators;
    std::vector<BundleSemanticAction> semanticActions;
    std::vector<ContextSnapshot> observedContexts;

    bool operator==(const BundleContextDocument&) const = default;
    void describe(JsonMembers& json);
};
