#include "UI/Companion/MotionPlayback/OrvelFramePlayer.h"

#include <algorithm>

using namespace std::chrono_literals;

OrvelFramePlayer::OrvelFramePlayer(Clock& clock, OrvelDecodedFrameStore& store)
    : time_(clock), store_(store), clock_(now()) {}

double OrvelFramePlayer::now() const { return std::chrono::duration<double>(time_.monotonic()).count(); }

const OrvelFrameSequence::Frame& OrvelFramePlayer::frameAt(int index) const {
    if (index < 0) return sequence_->fallback;
    return index < frameCount() ? sequence_->frames[static_cast<std::size_t>(index)] : sequence_->terminal;
}

void OrvelFramePlayer::load(OrvelFrameSequence sequence, const QString& root, int maximumDimension) {
    sequence.validate(false);
    endWork();
    timeline_ = OrvelFrameTimeline(sequence);
    sequence_ = std::make_unique<const OrvelFrameSequence>(std::move(sequence));
    root_ = root;
    decodeDimension_ = maximumDimension;
    metrics_ = {};
    isCompletionDelivered_ = false;
    // What else holds it, such as the pointer on the badge, holds the new sequence as well.
    rewind(0);
    clock_.resume(PauseReason::buffering, now());
    clock_.pause(PauseReason::user, now());
    request(0);
}

void OrvelFramePlayer::rewind(double time) {
    clock_.accumulated = time;
    clock_.anchor = now();
}

void OrvelFramePlayer::pause(PauseReason reason) {
    clock_.pause(reason, now());
    if (reason == PauseReason::hidden) prefetching_.endAll();
    synchronize();
}

void OrvelFramePlayer::resume(PauseReason reason) {
    clock_.resume(reason, now());
    synchronize();
}

void OrvelFramePlayer::setReducesMotion(bool reducesMotion) {
    setPaused(PauseReason::reducedMotion, reducesMotion);
    if (!reducesMotion || !sequence_) return;
    rewind(0);
    request(0);
}

void OrvelFramePlayer::synchronize() {
    if (!clock_.isRunning() || !sequence_) {
        playing_.endAll();
    } else if (!playing_.isBusy()) {
        playing_.start(play());
    }
}

Async<> OrvelFramePlayer::play() {
    for (;;) {
        showDueFrame();
        const std::chrono::duration<double> left(timeline_.remaining(clock_.elapsed(now()), loops));
        co_await time_.sleep(std::max(std::chrono::duration_cast<std::chrono::nanoseconds>(left), 1'000'000ns));
    }
}

void OrvelFramePlayer::showDueFrame() {
    const int index = timeline_.index(clock_.elapsed(now()), loops);
    const bool isOver = !loops && index == frameCount();
    if (shown_ && index > shown_->index + 1) metrics_.skippedSourceFrames += index - shown_->index - 1;
    if (!shown_ || index != shown_->index) request(index);
    if (isOver) pause(PauseReason::user);
}

void OrvelFramePlayer::togglePlayback() {
    const bool starts = isPaused(PauseReason::user);
    if (starts && clock_.elapsed(now()) >= timeline_.duration()) rewind(0);
    setPaused(PauseReason::user, !starts);
}

void OrvelFramePlayer::step(int delta) {
    if (!sequence_) return;
    pause(PauseReason::user);
    const int target = std::clamp((shown_ ? shown_->index : 0) + delta, 0, frameCount());
    rewind(target == 0 ? 0 : timeline_.boundaries[static_cast<std::size_t>(target) - 1]);
    request(target);
}

void OrvelFramePlayer::request(int index) {
    loading_.endAll();
    const auto& resource = sequence_->resources.at(frameAt(index).resource);
    if (auto frame = store_.cached(OrvelDecodedFrameStore::key(resource, decodeDimension_))) {
        show(index, std::move(frame));
        return;
    }
    prefetching_.endAll();
    ++metrics_.bufferWaits;
    pause(PauseReason::buffering);
    loading_.start(showWhenReady(index));
}

Async<OrvelDecodedFrameStore::Frame> OrvelFramePlayer::decoded(int index) {
    return store_.load(sequence_->resources.at(frameAt(index).resource), root_, decodeDimension_);
}

Async<> OrvelFramePlayer::showWhenReady(int index) {
    auto result = co_await decoded(index).result();
    if (!result.error()) {
        show(index, result.take());
        co_return;
    }
    const QString reason = messageOf(result.error());
    metrics_.resourceFailures += sequence_->resources.at(frameAt(index).resource).path + QStringLiteral(": ") + reason;
    clock_.pause(PauseReason::user, now());
    resume(PauseReason::buffering);
    constexpr int fallback = -1;
    auto substitute = co_await decoded(fallback).result();
    if (!substitute.error()) show(fallback, substitute.take());
    Q_EMIT resourceFailed(QStringLiteral("资源验收失败，已停止动作：") + reason);
}

Async<> OrvelFramePlayer::prefetch(int after) {
    constexpr int most = 8;
    for (int index = after + 1; index < std::min(after + 1 + most, frameCount()); ++index) {
        co_await decoded(index).result();  // a failure is told when the picture is needed
    }
}

void OrvelFramePlayer::show(int index, OrvelDecodedFrameStore::Frame decoded) {
    store_.setPinned({decoded->key()});
    shown_ = std::make_unique<const Shown>(Shown{index, frameAt(index), std::move(decoded)});
    ++metrics_.submissions;
    prefetching_.endAll();
    if (!isPaused(PauseReason::hidden) && !isPaused(PauseReason::reducedMotion)) prefetching_.start(prefetch(index));
    if (!loops && index == frameCount() && !std::exchange(isCompletionDelivered_, true)) {
        completing_.start([this]() -> Async<> {
            Q_EMIT completed();
            co_return;
        });
    }
    resume(PauseReason::buffering);
    Q_EMIT shownChanged();
}

void OrvelFramePlayer::stop() {
    endWork();
    sequence_.reset();
    timeline_ = {};
    shown_.reset();
    store_.setPinned({});
    store_.purgeUnpinned();
    Q_EMIT shownChanged();
}

void OrvelFramePlayer::endWork() {
    for (AsyncScope* scope : {&playing_, &loading_, &prefetching_, &completing_}) scope->endAll();
}
