#pragma once

#include "Capture/Audio/LoudspeakerTimes.h"
#include "Core/Models/Session/SessionEvent.h"
#include "Core/Models/Session/TranscriptSegment.h"

/// By these events a recording remembers when other programs played sound, until its narration is transcribed.
namespace LoudspeakerEvents {

inline const QString started = QStringLiteral("audio.loudspeakers.started");
inline const QString stopped =
    QStringLiteral("audio.loudspeakers.stopped");                           ///< missing when the recording ended first
inline const QString signal = QStringLiteral("audio.loudspeakers.signal");  ///< a short sound, perhaps a word or two

const QString& type(LoudspeakerTimes::Change::Kind kind);

/// Marks what was heard meanwhile: perhaps nobody in the room has said it. During a signal, that is only what began and
/// ended with it, or the user's own sentence would be lost to the sound of a message.
void markSpeech(std::vector<TranscriptSegment>& segments, const std::vector<SessionEvent>& events);

}  // namespace LoudspeakerEvents
