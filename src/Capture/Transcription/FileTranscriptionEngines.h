#pragma once

#include "Core/Protocols/TranscriptionEngine.h"

/// Where finished recordings get the engine that transcribes them. On the interface thread.
class FileTranscriptionEngines {
  public:
    virtual ~FileTranscriptionEngines() = default;

    /// The best engine for the language that is ready. Null when there is none and none can be had. Throws
    /// RuntimeAssetError `unavailable` while one is being prepared, and BundledSpeechAssetError when there is only a
    /// speech model that can't be used.
    virtual Async<std::shared_ptr<TranscriptionEngine>> fileEngine(QString localeIdentifier) = 0;

    /// The system's own recogniser has failed: from now on the downloaded speech model is preferred, and its
    /// preparation begins. False when the model can't be had; then nothing changes.
    virtual bool useWhisperAfterAppleFailure() = 0;
};
