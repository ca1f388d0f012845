#pragma once

#include "Capture/Transcription/SegmentStorage.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Models/Capture/CaptureSessionState.h"
#include "Core/Protocols/TranscriptionEngine.h"
#include "Core/Time/Clock.h"
#include "Platform/HelperProgram.h"
#include "Platform/Speech/SpeechProcess.h"
#include "Platform/Speech/SystemSpeech.h"

/// Transcribes the narration while it is spoken, with the speech recogniser of the system. Like that of the engine for
/// files, its name is the one for which the format of transcripts was made. For the interface thread.
///
/// Recordings don't use it: they are transcribed when they have ended, which understands more and takes no time from
/// the programs that are being shown. makeSystemEquipment() is the place to choose it instead.
class OnDeviceTranscriptionEngine final : public TranscriptionEngine {
  public:
    using FailureHandler = std::function<void(CaptureFailure)>;
    using SegmentHandler = std::function<void(TranscriptSegment)>;

    /// The first handler hears when the recogniser fails during a recording; what it has heard stays. The second one
    /// gets each segment at once, and again, with the same identifier, each time that it changes.
    OnDeviceTranscriptionEngine(Clock& clock, FailureHandler failureHandler, SegmentHandler segmentHandler,
                                QString program = helperProgram(u"brivanta-sphinx"));

    QString engineIdentifier() const override { return QStringLiteral("apple.speech-transcriber"); }
    bool usesSealedAudioFile() const override { return false; }

    /// Throws RuntimeAssetError `unavailable` when the system has no recogniser for the language.
    Async<> prepare(QString localeIdentifier) override;

    /// Throws CaptureSessionError when nothing was prepared, and SpeechProcessError when the recogniser does not work.
    Async<> start(std::shared_ptr<PcmStream> input) override;

    /// Waits two seconds for the last words. The stream should have ended.
    Async<> stop() override;

    Async<std::vector<TranscriptSegment>> segments() override { co_return storage_.snapshot(); }
    std::vector<QString> finalizationIssues() const override { return finalizationIssues_; }

  private:
    using Recognizer = std::shared_ptr<SpeechProcess>;

    Async<> listen(Recognizer recognizer, std::shared_ptr<PcmStream> input);
    Async<> hear(Recognizer recognizer, std::vector<float> samples);

    Clock& clock_;
    const FailureHandler failureHandler_;
    const SegmentHandler segmentHandler_;
    const QString program_;

    QString localeIdentifier_;
    std::optional<SystemSpeech::Model> model_;  ///< nothing until prepared

    SegmentStorage storage_;
    std::vector<QString> finalizationIssues_;
    std::optional<Async<>> listening_;  ///< to the recording that runs
    AsyncScope work_;
};
