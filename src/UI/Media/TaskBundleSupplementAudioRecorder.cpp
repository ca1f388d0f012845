#include "UI/Media/TaskBundleSupplementAudioRecorder.h"

#include "Core/Async/Background.h"
#include "Core/ErrorReport.h"
#include "Core/Files/Folders.h"
#include "Core/Text/AppText.h"
#include "Core/Time/Clock.h"
#include "Platform/Media/MonoConverter.h"
#include "Platform/Media/SealAudioFile.h"
#include "UI/Media/NewMediaFile.h"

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

void TaskBundleSupplementAudioRecorder::startRecording() {
    if (isFinishing()) return;
    cancelRecording();
    errorMessage_.clear();
    phase_ = Phase::starting;
    Q_EMIT changed();
    work_.start(record());
}

Async<> TaskBundleSupplementAudioRecorder::record() {
    try {
        folder_ = viewModel_->cache();
        path_ = newMediaFile(folder_->path(), u"recordings"_s, u"added-audio"_s, u"m4a"_s);
    } catch (const Error& error) {
        end(AppText::bilingual(u"无法准备加录文件：%1", u"Could not prepare the recording file: %1",
                               {error.message()}));
        co_return;
    }
    const auto recording = std::make_shared<MicrophoneRecording>(path_, noLimit, nullptr);
    recording_ = recording;
    const auto begin = [recording, open = openMicrophone_](const std::stop_token&) { return recording->begin(open); };
    auto beginning = co_await inBackground(begin).result();
    if (beginning.error()) {
        removeFile();
        end(AppText::bilingual(
            u"加录没有开始，请确认麦克风可用后重试。",
            u"The additional recording could not start. Confirm that the microphone is available and try again."));
        co_return;
    }
    beginning_ = beginning.take();
    phase_ = Phase::recording;
    elapsedUpdates_.start();
    showElapsed();

    const auto listen = [recording](const std::stop_token&) { recording->listen(); };
    const auto loss = co_await inBackground(listen).result();
    if (isCancellation(loss.error())) co_return;  // the user has stopped it
    recording->seal();
    end(AppText::bilingual(u"麦克风录音意外中断，请重新加录。",
                           u"The microphone recording stopped unexpectedly. Record it again."));
}

void TaskBundleSupplementAudioRecorder::showElapsed() {
    const auto elapsed = std::chrono::steady_clock::now() - beginning_;
    elapsedMilliseconds_ = std::chrono::round<std::chrono::milliseconds>(elapsed).count();
    Q_EMIT changed();
}

void TaskBundleSupplementAudioRecorder::stopRecording() {
    // During a save it goes on: nothing could take it now.
    if (phase_ != Phase::recording || !viewModel_->canChangeDraft()) return;
    elapsedUpdates_.stop();
    phase_ = Phase::finishing;
    showElapsed();
    work_.start(finish());
}

Async<> TaskBundleSupplementAudioRecorder::finish() {
    const auto complete = [recording = recording_, path = path_](const std::stop_token&) {
        recording->seal();
        sealAudioFile(path);
    };
    const auto completed = co_await inBackground(complete).result();
    if (completed.error() || elapsedMilliseconds_ < shortestTake.count()) {
        removeFile();
        end(AppText::bilingual(u"这段录音太短，没有加入草稿。请至少说一小句。",
                               u"That recording was too short and was not added. Record at least a short sentence."));
        co_return;
    }
    importRecordedAudio();
    end();
}

void TaskBundleSupplementAudioRecorder::importRecordedAudio() {
    const auto add = [this](VantleBundleDraft& draft) {
        draft.importSupplement(VantleBundleSupplementKind::audio, path_, SystemClock().now());
    };
    bool isAdded = false;
    ignoringErrors([&] { isAdded = viewModel_->changeDraft(add); });
    viewModel_->setMediaErrorMessage(isAdded ? QString()
                                             : AppText::bilingual(u"这段加录没有成功加入草稿，请再试一次。",
                                                                  u"The recording could not be added to the draft. "
                                                                  u"Try again."));
}

void TaskBundleSupplementAudioRecorder::cancelRecording() {
    if (phase_ == Phase::idle) return;
    work_.endAll();
    if (recording_) recording_->seal();
    removeFile();
    elapsedMilliseconds_ = 0;
    end();
}

void TaskBundleSupplementAudioRecorder::removeFile() const {
    ignoringErrors([this] { Files::remove(path_); });
}

void TaskBundleSupplementAudioRecorder::end(const QString& errorMessage) {
    elapsedUpdates_.stop();
    recording_.reset();
    folder_.reset();
    path_.clear();
    phase_ = Phase::idle;
    errorMessage_ = errorMessage;
    Q_EMIT changed();
}
