#include "Capture/Audio/AudioCaptureCollector.h"

#include "Capture/Audio/LoudspeakerEvents.h"
#include "Core/Async/AsyncDeadline.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Models/Capture/LongestRecording.h"
#include "Core/Models/Session/KnownGaps.h"
#include "Core/Text/AppText.h"
#include "Platform/Media/SealAudioFile.h"
#include "Platform/Microphone.h"

using namespace std::chrono_literals;

namespace {

const QString relativePath = QStringLiteral("assets/audio/original.m4a");

/// The encoder adds up to a quarter of a second, which would not be transcribed.
constexpr auto longestNarration = longestRecording - 500ms;

}  // namespace

AudioCaptureStartError::AudioCaptureStartError()
    : Error(AppText::verbatimBilingual(
          u"未能启动麦克风录音。请在“系统设置 → 声音 → 输入”中选择 Mac "
          u"内置麦克风或其他可用输入设备，再试一次；也请确认已允许麦克风访问。",
          u"Microphone recording could not start. In System Settings → Sound → Input, select the Mac's built-in "
          u"microphone or another available input and try again. Also check that microphone access is allowed.")) {}

AudioCaptureCollector::AudioCaptureCollector(Clock& clock, LevelHandler levelHandler, FailureHandler failureHandler,
                                             FailureHandler streamIssueHandler, OpenMicrophone openMicrophone)
    : clock_(clock),
      levelHandler_(std::move(levelHandler)),
      failureHandler_(std::move(failureHandler)),
      streamIssueHandler_(std::move(streamIssueHandler)),
      openMicrophone_(std::move(openMicrophone)) {}

/// Nobody has to allow the microphone on this desktop. Whether there is one shows when it is opened.
Async<CollectorReadiness> AudioCaptureCollector::prepare() {
    co_return CollectorReadiness{.channel = channel(), .status = CollectorStatus::ready};
}

std::shared_ptr<PcmStream> AudioCaptureCollector::makePCMStream() {
    if (!stream_) stream_ = std::make_shared<LivePcmStream>();
    return stream_;
}

Async<> AudioCaptureCollector::start(CaptureSessionContext context) {
    context_ = context;
    const QString path = context.workingDirectory + u'/' + relativePath;
    Files::ensureFolder(Paths::parent(path));
    ignoringErrors([&] { Files::remove(path); });

    recording_ = std::make_shared<MicrophoneRecording>(path, longestNarration, stream_);
    passOnReports();
    std::chrono::steady_clock::time_point beginning;
    try {
        beginning = co_await inBackground(
            [recording = recording_, open = openMicrophone_](std::stop_token) { return recording->begin(open); });
    } catch (const CancelledError&) {
        throw;
    } catch (const FileError&) {
        seal();
        throw;
    } catch (...) {
        seal();
        logError(std::current_exception());
        throw AudioCaptureStartError();
    }
    outputPath_ = path;
    work_.start(listen(recording_));

    // By this moment the words of the narration are placed among the events.
    context.recorder->record({
        .type = QStringLiteral("audio.recording.started"),
        .source = channel(),
        .occurredAtMs = offsetMs(beginning),
        .payload = {{QStringLiteral("relativePath"), relativePath}},
    });
}

qint64 AudioCaptureCollector::offsetMs(std::chrono::steady_clock::time_point moment) const {
    const auto age = std::chrono::floor<std::chrono::milliseconds>(std::chrono::steady_clock::now() - moment);
    return std::max<qint64>(context_->clock->offsetMilliseconds() - age.count(), 0);
}

/// From the thread that records to this one.
void AudioCaptureCollector::passOnReports() {
    const auto passOnLevel = [this](float level) {
        if (!recording_->isSealed()) levelHandler_(level);
    };
    const auto passOnFailure = [this](const std::exception_ptr& reason) {
        failureHandler_(
            {channel(), messageAboutPart(AppText::bilingual(u"后面的声音", u"The rest of the sound"), reason)});
    };
    const auto passOnStreamIssue = [this] {
        streamIssueHandler_(
            {CaptureChannel::transcription,
             QStringLiteral("The bounded live transcription stream reached capacity; transcription stopped at the "
                            "last continuous PCM prefix while the original recording continued.")});
    };
    const auto recordLoudspeakers = [this](const LoudspeakerTimes::Change& change) {
        SessionEventRecorder::Observation event{
            .type = LoudspeakerEvents::type(change.kind), .source = channel(), .occurredAtMs = offsetMs(change.moment)};
        if (change.duration) event.durationMs = *change.duration / 1ms;
        context_->recorder->record(std::move(event));
    };
    connect(recording_.get(), &MicrophoneRecording::loudspeakersChanged, this, recordLoudspeakers,
            Qt::QueuedConnection);
    connect(recording_.get(), &MicrophoneRecording::heard, this, passOnLevel, Qt::QueuedConnection);
    connect(recording_.get(), &MicrophoneRecording::writingFailed, this, passOnFailure, Qt::QueuedConnection);
    connect(recording_.get(), &MicrophoneRecording::listenerLost, this, passOnStreamIssue, Qt::QueuedConnection);
}

Async<> AudioCaptureCollector::listen(std::shared_ptr<MicrophoneRecording> recording) {
    try {
        co_await inBackground([recording](std::stop_token) { recording->listen(); });
    } catch (const MicrophoneError& error) {
        failureHandler_({channel(), error.message()});
    }
}

void AudioCaptureCollector::seal() {
    if (recording_) recording_->seal();
    if (stream_) stream_->finish();
}

Async<> AudioCaptureCollector::stop() {
    seal();
    levelHandler_(0);
    if (!context_ || std::exchange(didRecordStop_, true)) co_return;
    if (outputPath_ && !recording_->hasHeardSound()) {
        context_->recorder->record({.type = KnownGaps::noSound, .source = channel()});
    }
    context_->recorder->record({.type = QStringLiteral("audio.recording.stopped"), .source = channel()});
    co_await AsyncDeadline::run(clock_, 1'000, work_.finished());  // the last reports arrive
    if (outputPath_) co_await completeFile(*outputPath_);
}

/// When this fails, the narration is still all there, in the form that it had while it was recorded. Whoever makes a
/// task of it tries again.
Async<> AudioCaptureCollector::completeFile(QString path) {
    const auto complete = [path](std::stop_token stop) { sealAudioFile(path, std::move(stop)); };
    auto outcome = co_await AsyncDeadline::run(clock_, 10'000, inBackground(complete));
    try {
        if (!outcome.isTimedOut()) outcome.take();
    } catch (...) {
        logError(std::current_exception());
    }
}

/// Also while its file can't be reached: the disk with it may come back, and a recording that did not name its
/// narration could not even be stored.
std::optional<CapturedAsset> AudioCaptureCollector::capturedAsset() const {
    if (!context_ || !outputPath_) return std::nullopt;
    return CapturedAsset{
        .id = QStringLiteral("audio-original"),
        .kind = QStringLiteral("audio.original"),
        .sourcePath = *outputPath_,
        .relativePath = relativePath,
        .mimeType = QStringLiteral("audio/mp4"),
        .capturedAtMs = context_->clock->offsetMilliseconds(),
    };
}
