#pragma once

#include <chrono>
#include <optional>

/// Finds out how much sound a recording lacks against the clock, so that silence can take its place.
///
/// After a stall of the program or the disk, the sound server first sends what it has kept, faster than it was spoken;
/// the rest is lost. How much that is shows when the sound comes at its usual pace again.
class SoundGaps {
  public:
    using Moment = std::chrono::steady_clock::time_point;

    explicit SoundGaps(Moment beginning) : end_(beginning) {}

    /// Takes the next piece of sound when it arrives, and returns how much is missing before it: mostly nothing.
    std::chrono::nanoseconds before(std::chrono::nanoseconds duration, Moment arrival);

    /// Until when there is sound, with what was missing.
    Moment end() const { return end_; }

  private:
    struct Lag {
        Moment since;
        std::chrono::nanoseconds duration;
    };

    Moment end_;
    std::optional<Lag> lag_;
};
