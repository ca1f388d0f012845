#pragma once

#include <set>

/// Measures how long a sequence has played. It stands still as long as there is any reason to, so that several causes
/// can stop it without knowing of each other. All times are seconds, told by the caller.
struct OrvelPlaybackClock {
    enum class PauseReason { user, hover, focus, dragging, hidden, reducedMotion, buffering };

    explicit OrvelPlaybackClock(double now) : anchor(now) {}

    void pause(PauseReason reason, double now);
    void resume(PauseReason reason, double now);
    double elapsed(double now) const;

    bool isRunning() const { return reasons.empty(); }

    std::set<PauseReason> reasons;
    double anchor;           ///< until when `accumulated` counts
    double accumulated = 0;  ///< play time
    double rate = 1;

  private:
    void fold(double now);
};
