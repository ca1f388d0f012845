#pragma once

#include "Core/Error.h"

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
    /// The code is whisper.cpp's own, or tells how its process ended.
    static WhisperCppError inferenceFailed(int code);

    Kind kind() const { return kind_; }

  private:
    WhisperCppError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};
