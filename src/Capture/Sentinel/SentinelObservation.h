#pragma once

#include "Core/Json/JSONValue.h"
#include "Core/Uuid.h"

#include <functional>

class JsonMembers;

/// What a collector tells the sentinel: one moment of a recording that may deserve a closer look.
struct SentinelObservation {
    QUuid id = QUuid::createUuid();
    std::optional<QString> coalescingKey;    ///< several observations with one key count as one
    bool extendsExistingWindowOnly = false;  ///< keeps a capture window open, but opens none
    qint64 offsetMs = 0;
    QString trigger;  ///< what happened, such as "clipboard.changed"; the words in it decide
    std::optional<QString> contextRef;
    std::vector<QString> targetLocatorRefs;
    std::optional<QString> recentTranscript;
    std::optional<QString> observedText;
    std::optional<QString> accessibilityStatus;  ///< "ok" or why the window could not be read; absent: nobody asked
    std::optional<double> visualChangeScore;
    std::optional<qint64> textGrowthCharacters;
    std::vector<QString> candidateReferentIDs;  ///< what the narration may be speaking of
    bool finalStatePresent = false;             ///< the evidence already shows the result
    JSONValue::Object attributes;

    /// The coalescing key; without one the observation stands for itself.
    QString key() const;
    /// True when somebody tried to read the window in front and could not.
    bool isWindowUnreadable() const;
    /// What was being said, where the collector knows it.
    std::optional<QString> transcriptSegmentRef() const;

    bool operator==(const SentinelObservation&) const = default;
    void describe(JsonMembers& json);
};

/// Takes an observation at once and works on it later. For the interface thread.
using SentinelObserver = std::function<void(SentinelObservation)>;
