#pragma once

#include "Capture/Transcription/FileTranscriptionChunk.h"
#include "Capture/Transcription/FileTranscriptionToken.h"
#include "Core/Protocols/TranscriptionEngine.h"
#include "Core/StopCheck.h"

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <span>
#include <stop_token>
#include <vector>

/// Where a file transcription gets its sound from.
class FileTranscriptionAudioReading {
  public:
    virtual ~FileTranscriptionAudioReading() = default;

    virtual qint64 durationMs() const = 0;
    /// The sound of the chunk's window, 16 kHz mono; less of it only where the recording ends. Blocks.
    virtual std::vector<float> samples(const FileTranscriptionChunk& chunk, const StopCheck& check) const = 0;
};

/// The speech engine behind a file transcription: it recognises one window of sound, 16 kHz mono, at most 64 seconds.
///
/// It blocks the background thread that calls it. It keeps to the time limit itself, by throwing an error whose message
/// tells the user why this part of the recording has no transcript; the window is then tried once more. When a stop is
/// requested it ends soon with a CancelledError.
using FileTranscriptionInference = std::function<std::vector<FileTranscriptionToken>(
    std::span<const float> samples, std::chrono::nanoseconds timeLimit, std::stop_token stop)>;

/// Transcribes one recording window by window and keeps what is done in a checkpoint, so that a run that was cancelled
/// or killed is continued by the next one. It knows nothing about speech recognition: each engine has a coordinator of
/// its own and gives it the inference; transcribeSealedFile runs it in the background.
///
/// For any thread; one run at a time.
class FileTranscriptionCoordinator {
  public:
    struct Task {
        FileTranscriptionRequest request;
        QString modelSHA256;       ///< identifies the model: another one never continues this one's work
        QString engineIdentifier;  ///< for the segments
        FileTranscriptionConfiguration configuration = {};
    };

    /// Blocks until all is transcribed. A window that fails twice becomes a gap of the outcome.
    ///
    /// Throws CancelledError after a stop, and FileTranscriptionError: `alreadyRunning` during another run,
    /// `invalidInput` without a sound recording, `checkpointMismatch` when the checkpoint is that of something else,
    /// which then stays as it is. A damaged one gets another name. A run that was told to stop is waited for and does
    /// not count as one.
    FileTranscriptionOutcome run(const Task& task, const FileTranscriptionAudioReading& reader,
                                 const FileTranscriptionInference& inference,
                                 const TranscriptionEngine::ProgressHandler& progress, std::stop_token stop);

  private:
    std::mutex mutex_;
    std::condition_variable_any ended_;
    std::optional<std::stop_token> running_;
};
