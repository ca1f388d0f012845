#include "Capture/Audio/SoundGaps.h"

using namespace std::chrono_literals;

std::chrono::nanoseconds SoundGaps::before(std::chrono::nanoseconds duration, Moment arrival) {
    // The clocks of microphone and computer may differ by this much in half an hour.
    constexpr auto tolerance = 1s;
    end_ += duration;
    const std::chrono::nanoseconds lag = arrival - end_;
    if (lag < tolerance) {
        lag_.reset();
    } else if (!lag_ || lag < lag_->duration - 100ms) {
        lag_ = {arrival, lag};  // it still catches up
    } else if (arrival - lag_->since >= 500ms) {
        lag_.reset();
        end_ += lag;
        return lag;
    }
    return 0ns;
}
