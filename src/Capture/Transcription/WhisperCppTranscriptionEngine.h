#pragma once

#include "Capture/Transcription/BundledSpeechAssets.h"
#include "Capture/Transcription/FileTranscriptionCoordinator.h"
#include "Capture/Transcription/SegmentStorage.h"
#include "Capture/Transcription/WhisperCppContext.h"
#include "Core/Models/Capture/CaptureSessionState.h"
#include "Platform/HelperProgram.h"

struct WhisperCppRuntimeConfiguration {
    qint64 maximumCapturedSampleCount = 1'024'000;                        ///< of a live recording: 64 seconds
    std::chrono::nanoseconds inferenceTimeout = std::chrono::minutes(3);  ///< for the text of a live recording
    QString program = helperProgram(u"brivanta-whisper");
};

/// Transcribes without a network, with whisper.cpp and the application's speech model: finished recordings in any
/// language, or the first minute of what the microphone hears, once it is over. For the interface thread.
class WhisperCppTranscriptionEngine final : public TranscriptionEngine {
  public:
    using FailureHandler = std::function<void(CaptureFailure)>;

    /// The handler hears when a live recording could not be transcribed.
    WhisperCppTranscriptionEngine(BundledSpeechAssets& assets, FailureHandler failureHandler,
                                  WhisperCppRuntimeConfiguration configuration = {});

    QString engineIdentifier() const override { return assets_.model().engineIdentifier; }
    bool usesSealedAudioFile() const override { return true; }

    /// Verifies the model each time and loads it the first time. Throws BundledSpeechAssetError and WhisperCppError.
    Async<> prepare(QString localeIdentifier) override;

    /// Throws WhisperCppError `notPrepared` or `alreadyStarted`.
    Async<> start(std::shared_ptr<PcmStream> input) override;
    Async<> stop() override;

    Async<std::vector<TranscriptSegment>> segments() override { co_return storage_.snapshot(); }
    std::vector<QString> finalizationIssues() const override { return finalizationIssues_; }

    /// Finds out the language by itself, anew in each window.
    Async<FileTranscriptionOutcome> transcribeFile(FileTranscriptionRequest request, ProgressHandler progress) override;

  private:
    Async<std::vector<float>> capture(std::shared_ptr<PcmStream> input);
    Async<> transcribe(std::vector<float> samples);
    void recordIssue(const QString& issue);

    BundledSpeechAssets& assets_;
    const FailureHandler failureHandler_;
    const WhisperCppRuntimeConfiguration configuration_;

    QString localeIdentifier_;
    std::shared_ptr<WhisperCppContext> context_;  ///< null until prepared
    const std::shared_ptr<FileTranscriptionCoordinator> coordinator_ = std::make_shared<FileTranscriptionCoordinator>();

    SegmentStorage storage_;
    std::vector<QString> finalizationIssues_;
    std::optional<Async<std::vector<float>>> capture_;  ///< of the recording that runs
    AsyncScope work_;
};
