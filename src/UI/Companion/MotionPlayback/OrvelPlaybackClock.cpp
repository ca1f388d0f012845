#include "UI/Companion/MotionPlayback/OrvelPlaybackClock.h"

double OrvelPlaybackClock::elapsed(double now) const {
    // Time that runs backwards counts as none, and so does what is no number.
    return isRunning() && now > anchor ? accumulated + (now - anchor) * rate : accumulated;
}

void OrvelPlaybackClock::fold(double now) {
    accumulated = elapsed(now);
    anchor = now;
}

void OrvelPlaybackClock::pause(PauseReason reason, double now) {
    fold(now);
    reasons.insert(reason);
}

void OrvelPlaybackClock::resume(PauseReason reason, double now) {
    fold(now);
    reasons.erase(reason);
}
