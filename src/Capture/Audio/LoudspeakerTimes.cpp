#include "Capture/Audio/LoudspeakerTimes.h"

using namespace std::chrono_literals;

std::optional<LoudspeakerTimes::Change> LoudspeakerTimes::take(Moment start, Moment end, bool haveSounded) {
    constexpr auto longestSignal = 1s;
    constexpr auto longestPause = 2s;
    constexpr auto delay = 500ms;  // until it has left the loudspeakers and arrived here
    if (haveSounded) {
        if (!sound_) sound_ = {.start = start, .end = end};
        sound_->end = end;
        if (!sound_->isReported && end - sound_->start > longestSignal) {
            sound_->isReported = true;
            return Change{.arePlaying = true, .moment = sound_->start};
        }
    } else if (sound_ && end - sound_->end > longestPause) {
        const Sound sound = *std::exchange(sound_, std::nullopt);
        if (sound.isReported) return Change{.arePlaying = false, .moment = sound.end + delay};
    }
    return std::nullopt;
}
