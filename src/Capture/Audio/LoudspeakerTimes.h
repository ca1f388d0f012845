#pragma once

#include <chrono>
#include <optional>

/// Tells from when to when other programs play something that a microphone could take for the user's words. Pauses
/// between words belong to it; a short signal, such as that of a message, does not count.
///
/// Music counts. Whether the microphone gets louder and quieter together with what is played would tell it from the
/// user's words, but not when they type or talk into a video: then its sentences would pass for theirs.
class LoudspeakerTimes {
  public:
    using Moment = std::chrono::steady_clock::time_point;

    struct Change {
        bool arePlaying = false;
        Moment moment;  ///< some time ago
    };

    /// Takes what was noticed between two moments, and returns what has become clear by that.
    std::optional<Change> take(Moment start, Moment end, bool haveSounded);

  private:
    struct Sound {
        Moment start, end;
        bool isReported = false;
    };

    std::optional<Sound> sound_;
};
