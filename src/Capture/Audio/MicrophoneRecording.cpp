#include "Capture/Audio/MicrophoneRecording.h"

#include "Capture/Audio/NormalizedLevel.h"
#include "Core/Models/Capture/CaptureSessionError.h"

#include <QScopeGuard>

using namespace std::chrono_literals;

MicrophoneRecording::MicrophoneRecording(QString path, std::chrono::milliseconds limit,
                                         std::shared_ptr<LivePcmStream> listener)
    : path_(std::move(path)), limit_(limit), listener_(std::move(listener)) {}

std::chrono::steady_clock::time_point MicrophoneRecording::begin(const OpenMicrophone& open) {
    microphone_ = open(stop_.get_token());
    if (!microphone_) {
        throw CaptureSessionError::collectorFailed(CaptureChannel::microphone,
                                                   QStringLiteral("No usable microphone input format is available."));
    }
    PcmBuffer sound = microphone_->read(stop_.get_token());
    const auto beginning = std::chrono::steady_clock::now() - sound.duration();
    {
        const std::scoped_lock lock(lock_);
        if (isSealed()) throw CancelledError();
        file_.emplace(path_, sound.sampleRate, sound.channelCount);
        room_ = static_cast<std::size_t>(limit_.count() * sound.sampleRate / 1000 * sound.channelCount);
    }
    gaps_.emplace(beginning);
    take(std::move(sound));
    return beginning;
}

void MicrophoneRecording::listen() {
    const auto noteLastSignal = qScopeGuard([this] {
        if (const auto signal = loudspeakers_.finish()) Q_EMIT loudspeakersChanged(*signal);
    });
    for (;;) take(microphone_->read(stop_.get_token()));
}

void MicrophoneRecording::take(PcmBuffer sound) {
    const std::chrono::nanoseconds duration = sound.duration();
    const auto missing = gaps_->before(duration, std::chrono::steady_clock::now());
    if (missing > 0ns) writeSilence(missing, sound);
    const float level = normalizedLevel(sound);
    noteLoudspeakers(duration);
    write(std::move(sound));
    Q_EMIT heard(level);
}

void MicrophoneRecording::write(PcmBuffer sound) {
    std::exception_ptr failure;
    bool hasLostListener = false;
    {
        const std::scoped_lock lock(lock_);
        if (!file_) return;
        const auto written = std::span(sound.samples).first(std::min(sound.samples.size(), room_));
        room_ -= written.size();
        failure = firstFailureOf([&] { file_->write(written); });
        hasLostListener = listener_ && !listener_->offer(std::move(sound));
    }
    if (failure) Q_EMIT writingFailed(failure);
    if (hasLostListener) Q_EMIT listenerLost();
}

/// In short pieces, between which the recording can be sealed.
void MicrophoneRecording::writeSilence(std::chrono::nanoseconds duration, const PcmBuffer& format) {
    for (; duration > 0ns && !isSealed(); duration -= 1s) {
        const auto moments =
            std::min<std::chrono::nanoseconds>(duration, 1s).count() * format.sampleRate / std::nano::den;
        write({.sampleRate = format.sampleRate,
               .channelCount = format.channelCount,
               .samples = std::vector<float>(static_cast<std::size_t>(moments * format.channelCount))});
    }
}

void MicrophoneRecording::noteLoudspeakers(std::chrono::nanoseconds duration) {
    const auto end = gaps_->end();
    for (const auto& change : loudspeakers_.take(end - duration, end, microphone_->hasHeardLoudspeakers())) {
        if (change.kind != LoudspeakerTimes::Change::Kind::signal) mayHoldLoudspeakers_ = true;
        Q_EMIT loudspeakersChanged(change);
    }
}

void MicrophoneRecording::seal() {
    stop_.request_stop();
    std::exception_ptr failure;
    {
        const std::scoped_lock lock(lock_);
        if (file_) failure = firstFailureOf([this] { file_->finish(); });
        file_.reset();
    }
    if (failure) Q_EMIT writingFailed(failure);
}

template <std::invocable Write>
std::exception_ptr MicrophoneRecording::firstFailureOf(Write write) {
    try {
        write();
    } catch (const Error&) {
        if (!std::exchange(hasFailed_, true)) return std::current_exception();
    }
    return nullptr;
}
