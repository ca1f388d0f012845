#pragma once

#include "Core/Text/RawValue.h"

#include <QString>

class JsonMembers;

enum class SentinelEventClass {
    background,
    navigation,
    targetFocus,
    textInput,
    copySource,
    pasteDestination,
    contentReveal,
    resultAppeared,
    errorOrBlocker,
};

/// From the least evidence to the most.
enum class SentinelCaptureProfile { keepMinimal, visualBurst, interactionRich, textRich, resultRich };

/// From the shortest to the longest.
enum class SentinelExtendWindow { none, milliseconds1000, milliseconds3000, milliseconds5000 };

enum class SentinelSuspectedGap {
    none,
    missingText,
    missingVisual,
    missingSource,
    missingDestination,
    missingFinalState,
};

enum class SentinelConfidence { low, medium, high };

template <>
struct RawValues<SentinelEventClass> {
    static constexpr std::array texts{"BACKGROUND",     "NAVIGATION",      "TARGET_FOCUS",
                                      "TEXT_INPUT",     "COPY_SOURCE",     "PASTE_DESTINATION",
                                      "CONTENT_REVEAL", "RESULT_APPEARED", "ERROR_OR_BLOCKER"};
};
template <>
struct RawValues<SentinelCaptureProfile> {
    static constexpr std::array texts{"KEEP_MINIMAL", "VISUAL_BURST", "INTERACTION_RICH", "TEXT_RICH", "RESULT_RICH"};
};
template <>
struct RawValues<SentinelExtendWindow> {
    static constexpr std::array texts{"NONE", "MS_1000", "MS_3000", "MS_5000"};
};
template <>
struct RawValues<SentinelSuspectedGap> {
    static constexpr std::array texts{"NONE",           "MISSING_TEXT",        "MISSING_VISUAL",
                                      "MISSING_SOURCE", "MISSING_DESTINATION", "MISSING_FINAL_STATE"};
};
template <>
struct RawValues<SentinelConfidence> {
    static constexpr std::array texts{"LOW", "MEDIUM", "HIGH"};
};

/// What the sentinel decides about one observation: how closely to look, and for how long.
struct CaptureDirective {
    static inline const QString currentSchemaVersion = QStringLiteral("recorder-signal.v1");

    QString schemaVersion = currentSchemaVersion;
    SentinelEventClass eventClass{};
    SentinelCaptureProfile captureProfile{};
    SentinelExtendWindow extendWindow{};
    std::optional<QString> referentId;  ///< what the moment is about: a candidate or a target of the observation
    SentinelSuspectedGap suspectedGap{};
    SentinelConfidence confidence{};
    QString decisionSource;  ///< who decided, such as "rules-v1+local-model"
    std::optional<QString> modelID;
    std::optional<QString> modelVersion;
    std::optional<qint64> latencyMs;  ///< how long the model took

    /// How long to go on looking, in milliseconds.
    qint64 windowMs() const;

    /// Adds a newer decision about the same moment. What was found worth capturing before stays so.
    CaptureDirective conservativelyMerged(const CaptureDirective& newer) const;
    /// For when nobody could decide better: looks closer, to be safe.
    CaptureDirective failOpen(const QString& reason) const;

    bool operator==(const CaptureDirective&) const = default;
    void describe(JsonMembers& json);
};
