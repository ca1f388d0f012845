#include "UI/Companion/MotionPlayback/OrvelFrameTimeline.h"

#include "UI/Companion/MotionPlayback/OrvelFrameSequence.h"

#include <algorithm>
#include <cmath>

OrvelFrameTimeline::OrvelFrameTimeline(const OrvelFrameSequence& sequence) {
    double end = 0;
    for (const auto& frame : sequence.frames) boundaries.push_back(end += frame.duration);
}

int OrvelFrameTimeline::index(double time, bool looping) const {
    if (!std::isfinite(time) || time <= 0 || duration() <= 0) return 0;
    const double played = looping ? std::fmod(time, duration()) : time;
    // A sum of rounded durations may lie a little beyond the moment that it stands for.
    constexpr double tolerance = 1e-10;
    const auto due = played >= duration() ? boundaries.end() : std::ranges::upper_bound(boundaries, played + tolerance);
    return static_cast<int>(due - boundaries.begin());
}

double OrvelFrameTimeline::remaining(double time, bool looping) const {
    const auto due = static_cast<std::size_t>(index(time, looping));
    if (due >= boundaries.size()) return 0;
    return boundaries[due] - (looping ? std::fmod(time, duration()) : time);
}
