#include "UI/Media/TaskBundleSupplementAudioRecorder.h"

#include "Bundle/Editing/SupplementStaging.h"
#include "Core/Async/Background.h"
#include "Core/ErrorReport.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Text/AppText.h"
#include "Platform/Media/MonoConverter.h"
#include "Platform/Media/SealAudioFile.h"
#include "Style/ScreenReader.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int sampleRate = 44'100;
/// Nobody speaks that long: what is said is never cut off.
constexpr std::chrono::hours noLimit(24);

/// A microphone in the format that all added recordings have.
class MonoMicrophone final : public Microphone {
  public:
    explicit MonoMicrophone(std::unique_ptr<Microphone> microphone) : microphone_(std::move(microphone)) {}

    PcmBuffer read(const std::stop_token& stop) override {
        return {sampleRate, 1, converter_.convert(microphone_->read(stop))};
    }
    bool hasHeardLoudspeakers() override { return microphone_->hasHeardLoudspeakers(); }

  private:
    std::unique_ptr<Microphone> microphone_;
    MonoConverter converter_{sampleRate};
};

OpenMicrophone inMono(OpenMicrophone open) {
    return [open = std::move(open)](const std::stop_token& stop) -> std::unique_ptr<Microphone> {
        auto microphone = open(stop);
        if (!microphone) return nullptr;
        return std::make_unique<MonoMicrophone>(std::move(microphone));
    };
}

}  // namespace

TaskBundleSupplementAudioRecorder::TaskBundleSupplementAudioRecorder(OpenMicrophone openMicrophone, QObject* parent)
    : QObject(parent), openMicrophone_(inMono(std::move(openMicrophone))) {
    elapsedUpdates_.setInterval(100);
    connect(&elapsedUpdates_, &QTimer::timeout, this, &TaskBundleSupplementAudioRecorder::showElapsed);
}

TaskBundleSupplementAudioRecorder::~TaskBundleSupplementAudioRecorder() {
    if (recording_) recording_->seal();
    setPhase(Phase::idle);
}

void TaskBundleSupplementAudioRecorder::setPhase(Phase phase) {
    const Phase last = std::exchange(phase_, phase);
    if ((last == Phase::idle) != (phase == Phase::idle)) ScreenReader::holdBack(phase != Phase::idle);
}

void TaskBundleSupplementAudioRecorder::setViewModel(TaskBundleDetailViewModel* viewModel) {
    viewModel_ = viewModel;
    connect(viewModel->changes(), &TaskBundleChanges::takesEnding, this, [this] { stopRecording(); });
    connect(viewModel->changes(), &TaskBundleChanges::discarded, this, [this] { cancelRecording(); });
    connect(viewModel, &TaskBundleDetailViewModel::isMediaActiveChanged, this, [this] {
        if (!viewModel_->isMediaActive()) stopRecording();
    });
}

void TaskBundleSupplementAudioRecorder::startRecording() {
    if (phase_ != Phase::idle || !viewModel_->changes()->obstacles().narration.isEmpty()) return;
    errorMessage_.clear();
    writingFailure_.clear();
    elapsedMilliseconds_ = 0;
    try {
        path_ = viewModel_->changes()->beginTake();
    } catch (const Error&) {
        return end({}, whyNotBegun(std::current_exception()));
    }
    setPhase(Phase::starting);
    Q_EMIT changed();
    work_.start(record());
}

Async<> TaskBundleSupplementAudioRecorder::record() {
    const auto recording = std::make_shared<MicrophoneRecording>(path_, noLimit, nullptr);
    recording_ = recording;
    const auto isThisOne = [this, one = std::weak_ptr(recording)] { return recording_ && recording_ == one.lock(); };
    const auto noteFailure = [this, isThisOne](const std::exception_ptr& reason) {
        if (isThisOne()) endUnwritten(reason);
    };
    const auto noteLoudspeakers = [this, isThisOne] {
        if (isThisOne() && recording_->mayHoldLoudspeakers()) viewModel_->changes()->doubtTake();
    };
    connect(recording.get(), &MicrophoneRecording::writingFailed, this, noteFailure, Qt::QueuedConnection);
    connect(recording.get(), &MicrophoneRecording::loudspeakersChanged, this, noteLoudspeakers, Qt::QueuedConnection);
    const auto begin = [recording, open = openMicrophone_](const std::stop_token&) { return recording->begin(open); };
    auto beginning = co_await inBackground(begin).result();
    if (beginning.error()) co_return drop(whyNotBegun(beginning.error()));
    beginning_ = beginning.take();
    setPhase(Phase::recording);
    elapsedUpdates_.start();
    showElapsed();
    if (!writingFailure_.isEmpty()) stopRecording();

    const auto listen = [recording](const std::stop_token&) { recording->listen(); };
    const auto loss = co_await inBackground(listen).result();
    if (phase_ != Phase::recording || isCancellation(loss.error())) co_return;  // the user has stopped it
    elapsedUpdates_.stop();
    setPhase(Phase::finishing);
    Q_EMIT changed();
    co_await finish(AppText::bilingual(u"麦克风录音意外中断，已录下的部分已加入草稿。",
                                       u"The microphone stopped unexpectedly. What it had recorded is in the draft."));
}

QString TaskBundleSupplementAudioRecorder::whyNotBegun(const std::exception_ptr& error) const {
    try {
        std::rethrow_exception(error);
    } catch (const FileError& failure) {
        return AppText::bilingual(u"无法准备加录文件：%1", u"Could not prepare the recording file: %1",
                                  {failure.messageAbout(viewModel_->title())});
    } catch (const std::exception&) {
        return AppText::bilingual(
            u"加录没有开始，请确认麦克风可用后重试。",
            u"The additional recording could not start. Confirm that the microphone is available and try again.");
    }
}

void TaskBundleSupplementAudioRecorder::showElapsed() {
    const auto elapsed = std::chrono::steady_clock::now() - beginning_;
    elapsedMilliseconds_ = std::chrono::round<std::chrono::milliseconds>(elapsed).count();
    Q_EMIT changed();
}

void TaskBundleSupplementAudioRecorder::stopRecording() {
    if (phase_ == Phase::starting) return cancelRecording();  // nothing has been heard
    if (phase_ != Phase::recording) return;
    elapsedUpdates_.stop();
    setPhase(Phase::finishing);
    showElapsed();
    work_.start(finish({}));
}

void TaskBundleSupplementAudioRecorder::endUnwritten(const std::exception_ptr& reason) {
    writingFailure_ = messageAbout(viewModel_->title(), reason);
    if (phase_ == Phase::recording) stopRecording();
}

Async<> TaskBundleSupplementAudioRecorder::finish(QString message) {
    const auto complete = [recording = recording_, path = path_](const std::stop_token&) {
        recording->seal();
        Note note{.path = path, .isUnfinished = !sealAudioFileIfPossible(path)};
        ignoringErrors([&] { note.durationMs = checkSupplement(VantleBundleSupplementKind::audio, path); });
        return note;
    };
    auto completed = co_await inBackground(complete).result();
    const bool isTooShort = elapsedMilliseconds_ < shortestTake.count();
    const bool isAdded = !completed.error() && !isTooShort;
    if (!writingFailure_.isEmpty()) {
        message = isAdded ? AppText::bilingual(u"加录已停止，停止前录下的部分已加入草稿。原因：%1",
                                               u"The recording has stopped. What was recorded until then is in the "
                                               u"draft. The reason: %1",
                                               {writingFailure_})
                          : AppText::bilingual(u"加录已停止，没有录下任何声音。原因：%1",
                                               u"The recording has stopped, and nothing was recorded. The reason: %1",
                                               {writingFailure_});
    }
    if (!isAdded && !writingFailure_.isEmpty()) {
        drop(message);
    } else if (isTooShort) {
        drop(AppText::bilingual(u"这段录音太短，没有加入草稿。请至少说一小句。",
                                u"That recording was too short and was not added. Record at least a short sentence."));
    } else if (!isAdded) {
        drop(AppText::bilingual(u"这段加录没有成功加入草稿，请再试一次。",
                                u"The recording could not be added to the draft. Try again."));
    } else {
        end(completed.take(), message);
        if (message.isEmpty()) {
            ScreenReader::say(
                AppText::bilingual(u"录音已加入新版本草稿。", u"The recording was added to the new-version draft."));
        }
    }
}

void TaskBundleSupplementAudioRecorder::cancelRecording() {
    if (phase_ == Phase::idle) return;
    work_.endAll();
    elapsedMilliseconds_ = 0;
    drop();
}

void TaskBundleSupplementAudioRecorder::drop(const QString& errorMessage) {
    if (recording_) recording_->seal();
    ignoringErrors([this] { Files::remove(path_); });
    end({}, errorMessage);
}

void TaskBundleSupplementAudioRecorder::end(const Note& note, const QString& errorMessage) {
    elapsedUpdates_.stop();
    if (recording_ && recording_->mayHoldLoudspeakers()) viewModel_->changes()->doubtTake();
    recording_.reset();
    path_.clear();
    setPhase(Phase::idle);
    errorMessage_ = errorMessage;
    viewModel_->changes()->endTake(note.path, note.durationMs, note.isUnfinished);
    Q_EMIT changed();
}
