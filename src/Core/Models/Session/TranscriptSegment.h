#pragma once

#include <QString>
#include <QUuid>

#include <optional>

class JsonMembers;

/// One piece of recognised speech; its times count from the start of the recording.
struct TranscriptSegment {
    /// Of 260 known sentences in four voices, with and without noise, the system's recogniser stayed below this in a
    /// third of those that it heard to the letter, in two thirds of those with a wrong word or two, and in 94 of 100
    /// that were wrong by more than a quarter.
    static constexpr double leastGoodConfidence = 0.85;

    QUuid id;
    qint64 startMs = 0;
    qint64 endMs = 0;
    QString text;
    QString localeIdentifier;
    bool isFinal = false;  ///< false for a result that the engine may still change
    std::optional<double> confidence;
    QString engine;
    /// Another program played sound meanwhile: perhaps its words, not the user's. Absent where that is not so.
    std::optional<bool> mayBeFromLoudspeakers;

    /// Whether the recogniser itself is in doubt. One that gives no confidence has to be believed.
    bool mayBeMisheard() const { return confidence && *confidence < leastGoodConfidence; }

    bool operator==(const TranscriptSegment&) const = default;
    void describe(JsonMembers& json);
};
