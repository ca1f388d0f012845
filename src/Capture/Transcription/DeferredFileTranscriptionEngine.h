#pragma once

#include "Core/Protocols/TranscriptionEngine.h"

/// Stands in a recording for the engine that will transcribe its sealed file later, and does nothing itself.
class DeferredFileTranscriptionEngine final : public TranscriptionEngine {
  public:
    QString engineIdentifier() const override { return QStringLiteral("local.speech-pending"); }
    bool usesSealedAudioFile() const override { return true; }
    Async<> prepare(QString) override { co_return; }
    Async<> start(std::shared_ptr<PcmStream>) override { co_return; }
    Async<> stop() override { co_return; }
    Async<std::vector<TranscriptSegment>> segments() override { co_return {}; }
};
