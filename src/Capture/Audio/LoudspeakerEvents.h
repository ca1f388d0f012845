#pragma once

#include "Core/Models/Session/SessionEvent.h"
#include "Core/Models/Session/TranscriptSegment.h"

/// By these events a recording remembers when other programs played sound, until its narration is transcribed.
namespace LoudspeakerEvents {

inline const QString started = QStringLiteral("audio.loudspeakers.started");
inline const QString stopped =
    QStringLiteral("audio.loudspeakers.stopped");  ///< missing when the recording ended first

/// Marks what was heard meanwhile: perhaps nobody in the room has said it.
void markSpeech(std::vector<TranscriptSegment>& segments, const std::vector<SessionEvent>& events);

}  // namespace LoudspeakerEvents
