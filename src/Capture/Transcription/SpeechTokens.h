#pragma once

#include "Capture/Transcription/FileTranscriptionToken.h"
#include "Platform/Speech/SpeechProcess.h"

/// What a recogniser heard in one sound, as the rest of the transcription takes it.
namespace SpeechTokens {

/// Recognisers may divide a text in the middle of a character: pieces are joined until they are whole. Where a
/// character stays broken, the replacement character stands. No time lies outside the sound.
std::vector<FileTranscriptionToken> of(const QList<RecognizedPhrase>& phrases, std::size_t sampleCount);

/// The text of a phrase without blanks at its ends.
QString text(const RecognizedPhrase& phrase);

}  // namespace SpeechTokens
