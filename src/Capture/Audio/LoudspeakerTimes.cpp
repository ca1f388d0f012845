#include "Capture/Audio/LoudspeakerTimes.h"

#include <utility>

using namespace std::chrono_literals;
using Kind = LoudspeakerTimes::Change::Kind;

namespace {

constexpr auto longestSignal = 1s;  // also of all signals together that are remembered
constexpr auto memory = 1min;
constexpr auto longestPause = 2s;
constexpr auto delay = 500ms;  // until it has left the loudspeakers and arrived here

}  // namespace

std::vector<LoudspeakerTimes::Change> LoudspeakerTimes::take(Moment start, Moment end, bool haveSounded) {
    std::erase_if(earlier_, [&](const Sound& sound) { return end - sound.end > memory; });
    if (haveSounded) {
        if (!sound_) sound_ = {.start = start, .end = end};
        sound_->end = end;
        auto length = end - sound_->start;
        for (const Sound& sound : earlier_) length += sound.end - sound.start;
        if (length > longestSignal) return reportAll();
    } else if (sound_ && end - sound_->end > longestPause) {
        const Sound& sound = earlier_.emplace_back(*std::exchange(sound_, std::nullopt));
        if (sound.isReported) return {{.kind = Kind::stopped, .moment = sound.end + delay}};
        return {signal(sound)};
    }
    return {};
}

std::optional<LoudspeakerTimes::Change> LoudspeakerTimes::finish() {
    const auto last = std::exchange(sound_, std::nullopt);
    return last && !last->isReported ? std::optional(signal(*last)) : std::nullopt;
}

LoudspeakerTimes::Change LoudspeakerTimes::signal(const Sound& sound) {
    return {.kind = Kind::signal, .moment = sound.start, .duration = sound.end + delay - sound.start};
}

std::vector<LoudspeakerTimes::Change> LoudspeakerTimes::reportAll() {
    std::vector<Change> changes;
    for (Sound& sound : earlier_) {
        if (std::exchange(sound.isReported, true)) continue;
        changes.push_back({.kind = Kind::started, .moment = sound.start});
        changes.push_back({.kind = Kind::stopped, .moment = sound.end + delay});
    }
    if (!std::exchange(sound_->isReported, true)) changes.push_back({.kind = Kind::started, .moment = sound_->start});
    return changes;
}
