#pragma once

#include "Capture/Transcription/FileTranscriptionChunk.h"
#include "Core/StopCheck.h"

/// Where a file transcription gets its sound from.
class FileTranscriptionAudioReading {
  public:
    virtual ~FileTranscriptionAudioReading() = default;

    virtual qint64 durationMs() const = 0;
    /// The sound of the chunk's window, 16 kHz mono; less of it only where the recording ends. Blocks.
    virtual std::vector<float> samples(const FileTranscriptionChunk& chunk, const StopCheck& check) const = 0;
};
