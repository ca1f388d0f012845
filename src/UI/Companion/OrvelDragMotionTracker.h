#pragma once

#include "UI/Companion/OrvelMotionManifest.h"

/// Lets the character hang from the pointer, leaning into the way it is carried.
class OrvelDragMotionTracker {
  public:
    /// The first call lifts it. Times are in seconds.
    OrvelMotionTransform update(double pointerX, double timestamp);

  private:
    struct Sample {
        double pointerX = 0;
        double timestamp = 0;
    };

    std::optional<Sample> last_;
    double filteredHorizontalVelocity_ = 0;  ///< in points per second
};
