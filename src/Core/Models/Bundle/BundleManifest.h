#pragma once

#include "Core/Models/Bundle/BundleContextDocument.h"
#include "Core/Models/Bundle/BundlePolicies.h"
#include "Core/Models/Bundle/BundleSizePolicy.h"
#include "Core/Models/Bundle/VantleBundleResult.h"
#include "Core/Models/Session/RiskFinding.h"

/// The narration spoken around one focus marker.
struct FocusSpeechAssociation {
    QUuid focusEventID;
    qint64 focusOrdinal = 0;
    std::vector<QUuid> transcriptSegmentIDs;

    bool operator==(const FocusSpeechAssociation&) const = default;
    void describe(JsonMembers& json);
};

/// manifest.json: what a work bundle is, what it holds and by which rules it was built.
///
/// The initial values of the format and of the policies' names are those of the bundles that this version builds.
struct BundleManifest {
    struct Format {
        QString identifier = QStringLiteral("brivanta-bundle");
        QString version = QStringLiteral("6.2.0");  ///< the number before the first dot decides who can read it

        bool operator==(const Format&) const = default;
        void describe(JsonMembers& json);
    };

    struct Counts {
        qint64 events = 0;
        qint64 transcriptSegments = 0;
        qint64 assets = 0;
        qint64 contexts = 0;
        qint64 riskFindings = 0;
        qint64 focusReferences = 0;
        // Older bundles lack the rest.
        std::optional<qint64> targetLocators;
        std::optional<qint64> semanticActions;
        std::optional<qint64> evidenceGaps;
        std::optional<qint64> taskIntentEvidence;
        std::optional<qint64> workflowSteps;
        std::optional<qint64> completedExamples;
        std::optional<qint64> inputVisualAssets;
        std::optional<qint64> retainedVisualAssets;
        std::optional<qint64> representedVisualAssets;
        std::optional<qint64> unrepresentedVisualAssets;

        bool operator==(const Counts&) const = default;
        void describe(JsonMembers& json);
    };

    /// How focus markers were linked to narration.
    struct AssociationPolicy {
        QString identifier = QStringLiteral("focus-speech-temporal");
        qint64 version = 1;
        qint64 windowMs = 0;  ///< how far narration may lie from the marker that it is about
        QString behavior = QStringLiteral("all-overlaps-otherwise-single-nearest");
        QString tieBreak = QStringLiteral("earliest-segment-then-stable-id");

        bool operator==(const AssociationPolicy&) const = default;
        void describe(JsonMembers& json);
    };

    Format format;
    QUuid bundleID;
    Date createdAt;
    QString title;
    SessionDescriptor session;
    SessionCompleteness completeness{};
    std::vector<QString> failureReasons;
    Counts counts;
    BundleSizePolicy sizePolicy;
    AssociationPolicy associationPolicy;
    std::optional<BundleCapturePolicy> capturePolicy;
    std::optional<BundleTaskAssemblyPolicy> taskAssemblyPolicy;
    std::optional<BundleCaptureCompleteness> captureCompleteness;
    std::vector<ContextSnapshot> contexts;
    std::vector<RiskFinding> riskFindings;
    std::vector<FocusSpeechAssociation> associations;

    bool operator==(const BundleManifest&) const = default;
    void describe(JsonMembers& json);
};
