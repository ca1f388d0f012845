#include "Capture/Audio/MicrophoneRecording.h"

#include "Capture/Audio/NormalizedLevel.h"
#include "Capture/Transcription/FileTranscriptionDigitalSilence.h"
#include "Core/Models/Capture/CaptureSessionError.h"
#include "Platform/SessionLock.h"

#include <QScopeGuard>

using namespace std::chrono_literals;

namespace {

bool wasLocked(std::chrono::steady_clock::time_point first, std::chrono::steady_clock::time_point last) {
    return SessionLock::coversAnyOf(first.time_since_epoch(), last.time_since_epoch());
}

}  // namespace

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
    const auto arrival = std::chrono::steady_clock::now();
    const auto missing = gaps_->before(duration, arrival);
    if (missing > 0ns) writeSilence(missing, sound);
    const float level = normalizedLevel(sound);
    if (!hasHeardSound_) hasHeardSound_ = !FileTranscriptionDigitalSilence::isSilent(sound.samples);
    Piece piece{std::move(sound), gaps_->end() - duration, arrival};
    noteLoudspeakers(piece);
    write(std::move(piece));
    Q_EMIT heard(level);
}

void MicrophoneRecording::write(Piece piece) {
    Trouble trouble;
    {
        const std::scoped_lock lock(lock_);
        if (!file_) return;
        waiting_.push_back(std::move(piece));
        trouble = writeWaiting(SessionLock::untilKnown);
    }
    tellOf(trouble);
}

/// All but the last pieces, which are at least this long together.
MicrophoneRecording::Trouble MicrophoneRecording::writeWaiting(std::chrono::nanoseconds rest) {
    Trouble trouble;
    std::chrono::nanoseconds duration{};
    for (const Piece& piece : waiting_) duration += piece.sound.duration();
    while (!waiting_.empty() && duration - waiting_.front().sound.duration() >= rest) {
        auto [sound, begin, arrival] = std::move(waiting_.front());
        waiting_.pop_front();
        duration -= sound.duration();
        if (wasLocked(begin, arrival)) std::ranges::fill(sound.samples, 0.0f);
        const auto written = std::span(sound.samples).first(std::min(sound.samples.size(), room_));
        room_ -= written.size();
        if (const auto failure = firstFailureOf([&] { file_->write(written); })) trouble.failure = failure;
        trouble.hasLostListener |= listener_ && !listener_->offer(std::move(sound));
    }
    return trouble;
}

void MicrophoneRecording::tellOf(const Trouble& trouble) {
    if (trouble.failure) Q_EMIT writingFailed(trouble.failure);
    if (trouble.hasLostListener) Q_EMIT listenerLost();
}

/// In short pieces, between which the recording can be sealed.
void MicrophoneRecording::writeSilence(std::chrono::nanoseconds duration, const PcmBuffer& format) {
    for (; duration > 0ns && !isSealed(); duration -= 1s) {
        const auto moments =
            std::min<std::chrono::nanoseconds>(duration, 1s).count() * format.sampleRate / std::nano::den;
        write({.sound = {.sampleRate = format.sampleRate,
                         .channelCount = format.channelCount,
                         .samples = std::vector<float>(static_cast<std::size_t>(moments * format.channelCount))}});
    }
}

void MicrophoneRecording::noteLoudspeakers(const Piece& piece) {
    const bool haveSounded = microphone_->hasHeardLoudspeakers() && !wasLocked(piece.begin, piece.arrival);
    for (const auto& change : loudspeakers_.take(piece.begin, gaps_->end(), haveSounded)) {
        if (change.kind != LoudspeakerTimes::Change::Kind::signal) mayHoldLoudspeakers_ = true;
        Q_EMIT loudspeakersChanged(change);
    }
}

void MicrophoneRecording::seal() {
    stop_.request_stop();
    Trouble trouble;
    {
        const std::scoped_lock lock(lock_);
        if (!file_) return;
        trouble = writeWaiting(0ns);
        if (const auto failure = firstFailureOf([this] { file_->finish(); })) trouble.failure = failure;
        file_.reset();
    }
    tellOf(trouble);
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
