#pragma once

#include <chrono>
#include <optional>
#include <vector>

/// Tells from when to when other programs play something that a microphone could take for the user's words. Pauses
/// between words belong to it. A short sound is most often a signal, such as that of a message: it is told apart,
/// unless others came shortly before, which together could be words.
///
/// Music counts. Whether the microphone gets louder and quieter together with what is played would tell it from the
/// user's words, but not when they type or talk into a video: then its sentences would pass for theirs.
class LoudspeakerTimes {
  public:
    using Moment = std::chrono::steady_clock::time_point;

    struct Change {
        enum class Kind { started, stopped, signal };
        Kind kind{};
        Moment moment;                                     ///< some time ago
        std::optional<std::chrono::nanoseconds> duration;  ///< of a signal

        bool operator==(const Change&) const = default;
    };

    /// Takes what was noticed between two moments, and returns what has become clear by that, in the order of time.
    std::vector<Change> take(Moment start, Moment end, bool haveSounded);
    /// Nobody listens any more: returns the signal that was sounding or had just ended.
    std::optional<Change> finish();

  private:
    struct Sound {
        Moment start, end;
        bool isReported = false;
    };

    static Change signal(const Sound& sound);
    std::vector<Change> reportAll();

    std::optional<Sound> sound_;  ///< that is being played
    std::vector<Sound> earlier_;  ///< those of the last minute
};
