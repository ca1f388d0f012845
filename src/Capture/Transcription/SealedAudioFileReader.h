#pragma once

#include "Capture/Transcription/FileTranscriptionCoordinator.h"

/// Reads the narration of a finished recording window by window. It keeps no file open between two calls and never
/// holds more than one window. Any threads may share it.
class SealedAudioFileReader final : public FileTranscriptionAudioReading {
  public:
    /// Throws AudioFileError for a file without sound, FileTranscriptionError `invalidInput` for an empty recording.
    explicit SealedAudioFileReader(const QString& path);

    qint64 durationMs() const override { return durationMs_; }
    std::vector<float> samples(const FileTranscriptionChunk& chunk, const StopCheck& check) const override;

  private:
    QString path_;
    qint64 durationMs_ = 0;
};
