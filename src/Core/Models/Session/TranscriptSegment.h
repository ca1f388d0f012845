#pragma once

#include <QString>
#include <QUuid>

#include <optional>

class JsonMembers;

/// One piece of recognised speech; its times count from the start of the recording.
struct TranscriptSegment {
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

    bool operator==(const TranscriptSegment&) const = default;
    void describe(JsonMembers& json);
};
