#pragma once

#include "Capture/Transcription/FileTranscriptionCoordinator.h"
#include "Capture/Transcription/SegmentStorage.h"
#include "Platform/HelperProgram.h"
#include "Platform/Speech/SystemSpeech.h"

/// Transcribes finished recordings with the speech recogniser of the system. Its name is that of the recogniser for
/// which the format of transcripts was made. For the interface thread.
class AppleFileTranscriptionEngine final : public TranscriptionEngine {
  public:
    /// Null when the system has no recogniser for the language. `program` runs it.
    static std::unique_ptr<AppleFileTranscriptionEngine> available(
        const QString& localeIdentifier, const QString& program = helperProgram(u"brivanta-sphinx"));

    /// What a transcription with this model works on. Its checkpoint lies beside the one in the request, and belongs to
    /// this model alone. Reads the whole model: for background threads.
    static FileTranscriptionCoordinator::Task task(FileTranscriptionRequest request, const SystemSpeech::Model& model,
                                                   const StopCheck& check);

    QString engineIdentifier() const override { return identifier; }
    bool usesSealedAudioFile() const override { return true; }

    /// Makes sure that the recogniser works. It has its language already; the argument changes nothing. Throws
    /// RuntimeAssetError `unavailable` when it is no longer installed, and SpeechProcessError.
    Async<> prepare(QString localeIdentifier) override;

    /// It does not listen while a recording is made.
    Async<> start(std::shared_ptr<PcmStream>) override { co_return; }
    Async<> stop() override { co_return; }

    /// Of the latest finished transcription.
    Async<std::vector<TranscriptSegment>> segments() override;
    Async<FileTranscriptionOutcome> transcribeFile(FileTranscriptionRequest request, ProgressHandler progress) override;

  private:
    static inline const QString identifier = QStringLiteral("apple.speech-file");

    AppleFileTranscriptionEngine(SystemSpeech::Model model, QString program);

    const SystemSpeech::Model model_;
    const QString program_;
    const std::shared_ptr<FileTranscriptionCoordinator> coordinator_ = std::make_shared<FileTranscriptionCoordinator>();
    SegmentStorage storage_;
};
