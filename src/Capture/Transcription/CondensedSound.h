#pragma once

#include "Capture/Transcription/FileTranscriptionDigitalSilence.h"
#include "Capture/Transcription/FileTranscriptionToken.h"

/// A sound whose long digital silences are cut to a short pause. So a recogniser that takes half a minute at a time has
/// as little to do as if the speaker had made no pauses, and no silence in which it would invent text.
class CondensedSound {
  public:
    /// 16 kHz mono.
    explicit CondensedSound(std::span<const float> samples);

    /// Empty when there was nothing but silence.
    const std::vector<float>& samples() const { return samples_; }

    /// What was heard in `samples`, with the times that it has in the whole sound. A phrase that goes on after a
    /// silence becomes two.
    std::vector<FileTranscriptionToken> putBack(std::vector<FileTranscriptionToken> tokens) const;

  private:
    struct Stretch {
        qint64 startMs = 0;  ///< in `samples`
        qint64 endMs = 0;
        qint64 removedMs = 0;  ///< all the silence that is missing before it
    };

    std::vector<float> samples_;
    std::vector<Stretch> stretches_;
};
