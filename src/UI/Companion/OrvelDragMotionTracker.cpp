#include "UI/Companion/OrvelDragMotionTracker.h"

#include <algorithm>
#include <cmath>

OrvelMotionTransform OrvelDragMotionTracker::update(double pointerX, double timestamp) {
    if (last_) {
        constexpr double fastest = 1800, smoothing = 0.055;
        const double time = std::clamp(timestamp - last_->timestamp, 1 / 240.0, 0.05);
        const double velocity = std::clamp((pointerX - last_->pointerX) / time, -fastest, fastest);
        filteredHorizontalVelocity_ += (velocity - filteredHorizontalVelocity_) * (1 - std::exp(-time / smoothing));
    }
    last_ = {pointerX, timestamp};
    const double lean = std::clamp(filteredHorizontalVelocity_ / 900, -1.0, 1.0);
    const double strength = std::abs(lean);
    return {1 + 0.004 * strength, 0.994 - 0.002 * strength, 5.2 * lean, {1.1 * lean, -5.2 - 1.1 * strength}, {}};
}
