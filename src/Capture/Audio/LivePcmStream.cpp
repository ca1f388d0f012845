#include "Capture/Audio/LivePcmStream.h"

Async<std::optional<PcmBuffer>> LivePcmStream::next() {
    for (;;) {
        const Promise<> change;
        {
            const std::scoped_lock lock(lock_);
            if (!waiting_.empty()) {
                PcmBuffer sound = std::move(waiting_.front());
                waiting_.pop_front();
                co_return sound;
            }
            if (hasEnded_) co_return std::nullopt;
            change_ = change;
        }
        co_await change.future();
    }
}

bool LivePcmStream::offer(PcmBuffer sound) {
    constexpr std::size_t capacity = 24;
    const std::scoped_lock lock(lock_);
    if (hasEnded_) return true;
    hasEnded_ = waiting_.size() == capacity;
    if (!hasEnded_) waiting_.push_back(std::move(sound));
    change_.resolve();
    return !hasEnded_;
}

void LivePcmStream::finish() {
    const std::scoped_lock lock(lock_);
    hasEnded_ = true;
    change_.resolve();
}
