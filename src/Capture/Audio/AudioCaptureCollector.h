#pragma once

#include "Capture/Audio/AudioCollector.h"
#include "Capture/Audio/MicrophoneRecording.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Error.h"
#include "Core/Models/Capture/CaptureSessionState.h"

/// The microphone can't be recorded. The message tells the user what to do; why it is so stands in the log.
class AudioCaptureStartError final : public Error {
  public:
    AudioCaptureStartError();
};

/// Records the narration of one recording into assets/audio/original.m4a, tells how loud it is, and lets an engine
/// listen that transcribes meanwhile.
///
/// When the microphone is pulled out, the recording ends and waits for its name, as if the user had stopped it. When
/// the program is killed, the file has all but the last two or three seconds; sealAudioFile then completes it.
class AudioCaptureCollector final : public QObject, public AudioCollector {
  public:
    using LevelHandler = std::function<void(float)>;
    using FailureHandler = std::function<void(CaptureFailure)>;

    /// The handlers are called on the interface thread: with each level from 0 to 1, with the first failure of the
    /// recording, and when the live stream has ended early.
    AudioCaptureCollector(Clock& clock, LevelHandler levelHandler, FailureHandler failureHandler,
                          FailureHandler streamIssueHandler, OpenMicrophone openMicrophone = Microphone::openDefault);
    ~AudioCaptureCollector() override { seal(); }

    Async<CollectorReadiness> prepare() override;
    /// Returns when there is sound. Throws FileError when there is no room for the file, otherwise
    /// AudioCaptureStartError.
    Async<> start(CaptureSessionContext context) override;
    Async<> stop() override;

    std::shared_ptr<PcmStream> makePCMStream() override;
    void seal() override;

    std::optional<QString> outputPath() const override { return outputPath_; }
    std::optional<CapturedAsset> capturedAsset() const override;

  private:
    void passOnReports();
    qint64 offsetMs(std::chrono::steady_clock::time_point moment) const;
    Async<> listen(std::shared_ptr<MicrophoneRecording> recording);
    Async<> completeFile(QString path);

    Clock& clock_;
    const LevelHandler levelHandler_;
    const FailureHandler failureHandler_;
    const FailureHandler streamIssueHandler_;
    const OpenMicrophone openMicrophone_;

    std::optional<CaptureSessionContext> context_;
    std::shared_ptr<LivePcmStream> stream_;
    std::shared_ptr<MicrophoneRecording> recording_;
    std::optional<QString> outputPath_;
    bool didRecordStop_ = false;
    AsyncScope work_;
};
