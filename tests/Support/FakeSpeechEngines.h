#pragma once

#include "Capture/Transcription/BundledSpeechAssetError.h"
#include "Capture/Transcription/FileTranscriptionEngines.h"

/// An engine that answers as it was told, and the place where it comes from.
class FakeSpeechEngines final : public FileTranscriptionEngines {
  public:
    Async<std::shared_ptr<TranscriptionEngine>> fileEngine(QString) override {
        if (refusal) throw BundledSpeechAssetError(*refusal);
        co_return identifier.isEmpty() ? nullptr : std::make_shared<Engine>(*this);
    }
    bool useWhisperAfterAppleFailure() override {
        ++requests;
        return hasWhisper;
    }

    QString identifier = QStringLiteral("whisper.cpp");
    /// Why there is none.
    std::optional<BundledSpeechAssetError> refusal;
    std::optional<QString> failure;
    FileTranscriptionOutcome outcome;
    /// What happens before it answers.
    std::function<Async<>()> meanwhile;
    bool hasWhisper = true;
    int requests = 0;

  private:
    class Engine final : public TranscriptionEngine {
      public:
        explicit Engine(FakeSpeechEngines& test) : test_(test) {}
        QString engineIdentifier() const override { return test_.identifier; }
        bool usesSealedAudioFile() const override { return true; }
        Async<> prepare(QString) override { co_return; }
        Async<> start(std::shared_ptr<PcmStream>) override { co_return; }
        Async<> stop() override { co_return; }
        Async<std::vector<TranscriptSegment>> segments() override { co_return {}; }
        Async<FileTranscriptionOutcome> transcribeFile(FileTranscriptionRequest, ProgressHandler) override {
            if (test_.meanwhile) co_await test_.meanwhile();
            if (test_.failure) throw Error(*test_.failure);
            for (TranscriptSegment& segment : test_.outcome.segments) segment.engine = test_.identifier;
            co_return test_.outcome;
        }

      private:
        FakeSpeechEngines& test_;
    };
};
