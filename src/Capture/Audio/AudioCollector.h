#pragma once

#include "Core/Models/Capture/CaptureSessionResult.h"
#include "Core/Protocols/CaptureCollector.h"
#include "Core/Protocols/TranscriptionEngine.h"

/// The spoken narration, as a recording asks for it.
class AudioCollector : public CaptureCollector {
  public:
    CaptureChannel channel() const final { return CaptureChannel::microphone; }

    /// The microphone's sound for an engine that transcribes while it is spoken. Asked for before start().
    virtual std::shared_ptr<PcmStream> makePCMStream() = 0;

    /// Completes the file at once: when this returns, nothing more is written. Harmless when called again.
    void seal() override = 0;

    /// The file with the narration; nothing when none was begun.
    virtual std::optional<QString> outputPath() const = 0;
    virtual std::optional<CapturedAsset> capturedAsset() const = 0;
};
