#include "UI/Companion/OrvelGazeTracker.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double springStrength = 700;
constexpr double damping = 45;
/// As far as this, in points, the eyes follow.
constexpr double horizontalRange = 300, verticalRange = 220;

QPointF clamped(QPointF gaze) { return {std::clamp(gaze.x(), -1.0, 1.0), std::clamp(gaze.y(), -1.0, 1.0)}; }

/// The cell nearest to the value, unless the last one is nearly as near.
int quantize(double value, int last) {
    constexpr double halfCell = 0.25, hysteresis = 0.07;
    if (std::abs(value - (last - 2) * 0.5) <= halfCell + hysteresis) return last;
    return std::clamp(static_cast<int>(std::lround((value + 1) * 2)), 0, 4);
}

}  // namespace

OrvelGazeCell OrvelGazeTracker::update(QPointF pointer, QPointF headAnchor, double deltaTime, bool reduceMotion) {
    const QPointF target =
        clamped({(pointer.x() - headAnchor.x()) / horizontalRange, (headAnchor.y() - pointer.y()) / verticalRange});
    if (reduceMotion) {
        position_ = target;
        velocity_ = {};
    } else {
        const double time = std::clamp(deltaTime, 0.0, 0.1);
        const int steps = std::max(1, static_cast<int>(std::ceil(120 * time)));
        for (int step = 0; step < steps; ++step) {
            velocity_ += ((target - position_) * springStrength - damping * velocity_) * (time / steps);
            position_ += velocity_ * (time / steps);
        }
        position_ = clamped(position_);
    }
    cell_ = {quantize(position_.x(), cell_.column), 4 - quantize(position_.y(), 4 - cell_.row)};
    return cell_;
}
