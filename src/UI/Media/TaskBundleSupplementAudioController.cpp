#include "UI/Media/TaskBundleSupplementAudioController.h"

#include "Core/Async/Background.h"
#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "Platform/Media/AudioDuration.h"

#include <QtMultimedia/QAudioOutput>
#include <QtMultimedia/QMediaPlayer>

TaskBundleSupplementAudioController::TaskBundleSupplementAudioController(QObject* parent) : QObject(parent) {}
TaskBundleSupplementAudioController::~TaskBundleSupplementAudioController() = default;

void TaskBundleSupplementAudioController::prepare() { load(false); }

void TaskBundleSupplementAudioController::togglePlayback() {
    if (!player_) {
        load(true);
    } else if (isPlaying()) {
        player_->pause();
    } else {
        player_->play();
    }
}

/// Qt's player does not find files whose path has other than Latin letters, so it gets an open one. It gets it anew
/// when the recording has ended: otherwise it keeps the sound device open, and often takes it for ended again at once.
void TaskBundleSupplementAudioController::insertRecording() {
    player_->setSourceDevice(nullptr);
    recording_.seek(0);
    player_->setSourceDevice(&recording_);
}

void TaskBundleSupplementAudioController::stop() {
    work_.endAll();
    isLoading_ = false;
    if (isPlaying()) player_->pause();
    Q_EMIT changed();
}

bool TaskBundleSupplementAudioController::isPlaying() const {
    return player_ && player_->playbackState() == QMediaPlayer::PlayingState;
}

QString TaskBundleSupplementAudioController::duration() const {
    return durationMilliseconds_ < 0 ? QString() : AppText::formatDuration(durationMilliseconds_);
}

void TaskBundleSupplementAudioController::load(bool playsThen) {
    if (isLoading_ || source_.isEmpty()) return;
    isLoading_ = true;
    errorMessage_.clear();
    Q_EMIT changed();
    work_.start(open(playsThen));
}

Async<> TaskBundleSupplementAudioController::open(bool playsThen) {
    struct Recording {
        QString path;
        std::optional<std::chrono::microseconds> duration;
    };
    // Only what this function takes for sound goes to the player, which would also follow play lists.
    const auto fetch = [source = source_](const std::stop_token& stop) {
        const QString path = source.original(stop);
        return Recording{path, audioDuration(path)};
    };
    auto result = co_await inBackground(fetch).result();
    isLoading_ = false;
    if (result.error()) {
        errorMessage_ =
            AppText::bilingual(u"这段录音无法读取或回放。", u"This recording could not be read or played back.");
        Q_EMIT changed();
        co_return;
    }
    const Recording recording = result.take();
    if (recording.duration) {
        durationMilliseconds_ = std::chrono::round<std::chrono::milliseconds>(*recording.duration).count();
    }
    output_ = std::make_unique<QAudioOutput>();
    player_ = std::make_unique<QMediaPlayer>();
    player_->setAudioOutput(output_.get());
    connect(player_.get(), &QMediaPlayer::playbackStateChanged, this, &TaskBundleSupplementAudioController::changed);
    const auto rewind = [this](QMediaPlayer::MediaStatus status) {
        if (status == QMediaPlayer::EndOfMedia) insertRecording();
    };
    connect(player_.get(), &QMediaPlayer::mediaStatusChanged, this, rewind, Qt::QueuedConnection);
    recording_.setFileName(recording.path);
    recording_.open(QIODevice::ReadOnly);
    insertRecording();
    if (playsThen) player_->play();
    Q_EMIT changed();
}
