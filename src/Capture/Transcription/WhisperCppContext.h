#pragma once

#include "Capture/Transcription/FileTranscriptionToken.h"
#include "Core/Error.h"
#include "Platform/Speech/SpeechProcess.h"

#include <mutex>

/// The offline transcription failed. The texts also serve as reports of what went wrong in a recording that succeeded.
class WhisperCppError final : public Error {
  public:
    enum class Kind {
        inferenceFailed,
        notPrepared,
        alreadyStarted,
        noPCMSamples,
        sampleLimitExceeded,
        unableToInitializeModel,
        audioConversionFailed,
        inferenceAlreadyRunning,
        inferenceTimedOut,
    };

    /// For every kind but `inferenceFailed`.
    explicit WhisperCppError(Kind kind);
    static WhisperCppError inferenceFailed(const SpeechProcessError& reason);

    Kind kind() const { return kind_; }

  private:
    WhisperCppError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};

struct WhisperCppSegment {
    qint64 startMs = 0;  ///< from the first sample
    qint64 endMs = 0;
    QString text;  ///< never empty

    bool operator==(const WhisperCppSegment&) const = default;
};

/// One loaded speech model of whisper.cpp, which works in a process of its own. That process ends when a request is
/// cancelled, takes too long or fails; the next request loads the model again.
///
/// The functions block, so they are for background threads. Samples are 16 kHz mono; a language is a code such as "en",
/// or "auto". They throw WhisperCppError, CancelledError after a stop, and FileTranscriptionError `audioConversion`
/// when a sample is no number. While one request runs, another one fails as `inferenceAlreadyRunning`.
class WhisperCppContext {
  public:
    /// Throws WhisperCppError `unableToInitializeModel` when the model can't be loaded.
    WhisperCppContext(QString program, QString modelPath, const std::stop_token& stop);

    /// The phrases in one sound.
    std::vector<WhisperCppSegment> transcribe(std::span<const float> samples, const QString& languageCode,
                                              std::chrono::nanoseconds timeLimit, const std::stop_token& stop);

    /// The words of one window of a recording. Long digital silence is left out, since the model invents text for it.
    std::vector<FileTranscriptionToken> transcribeTokens(std::span<const float> samples, const QString& languageCode,
                                                         std::chrono::nanoseconds timeLimit,
                                                         const std::stop_token& stop);

  private:
    using Deadline = SpeechProcess::Deadline;

    std::unique_lock<std::mutex> begin(std::span<const float> samples);
    QList<RecognizedPhrase> recognize(std::span<const float> samples, const QString& languageCode, Deadline deadline,
                                      const std::stop_token& stop);

    const QString program_;
    const QString modelPath_;
    std::mutex isTranscribing_;
    std::optional<SpeechProcess> process_;
};
