#pragma once

#include "Core/Models/Transcription/FileTranscription.h"
#include "Core/Protocols/PcmStream.h"

#include <functional>
#include <memory>

/// Turns the narration of a recording into text, while it is spoken or afterwards from the sealed file.
class TranscriptionEngine {
  public:
    using ProgressHandler = std::function<void(FileTranscriptionProgress)>;

    virtual ~TranscriptionEngine() = default;

    virtual QString engineIdentifier() const = 0;

    /// Whether this engine works on the sealed file; otherwise it listens to the microphone.
    virtual bool usesSealedAudioFile() const = 0;

    /// Loads what the engine needs for the language. Throws when it can't be had.
    virtual Async<> prepare(QString localeIdentifier) = 0;

    /// Begins to transcribe the microphone's sound until the stream ends. Throws when that is impossible.
    virtual Async<> start(std::shared_ptr<PcmStream> input) = 0;

    /// Finishes pending results within a time limit of its own. Never throws.
    virtual Async<> stop() = 0;

    virtual Async<std::vector<TranscriptSegment>> segments() = 0;

    /// What went wrong while finishing.
    virtual std::vector<QString> finalizationIssues() const { return {}; }

    /// Transcribes a sealed recording; `progress` may be called on any thread. Engines that only listen throw a
    /// FileTranscriptionError.
    virtual Async<FileTranscriptionOutcome> transcribeFile(FileTranscriptionRequest request, ProgressHandler progress);
};
